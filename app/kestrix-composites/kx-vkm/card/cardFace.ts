/*
 * Works out what a card shows, without touching the DOM. On construction it looks up the style,
 * joins the CSS classes and sorts the item's fields into text lines, attachments, contacts and
 * custom places. This sorting happens once per face, while the getters read the observables again
 * whenever the view asks, so changed values show up without a new face. What a single line looks
 * like is left to `CardLine`.
 */
import { unwrap } from 'kxs/kxobservable';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { isSlotName, type SlotName } from '../../../layout/layoutTemplate.ts';
import { isEmpty } from '../../../templates/record.ts';
import { type ContactWay, contactWays } from '../shared/contactWays.ts';
import { CardLine, linePlaces } from './cardLine.ts';
import { type CardStyle, findCardStyle } from './cardStyles.ts';
import type { CardItem } from './cardTypes.ts';

export interface CardContact {
  readonly containerClass: string;
  readonly contactWay: ContactWay;
  readonly field: LayoutField;
}

/**
 * These slots have no entry in `linePlaces`, so their fields become contacts and never lines of
 * text as well.
 */
const contactPlaces: Readonly<Partial<Record<SlotName, Omit<CardContact, 'field'>>>> = {
  phoneItem: { containerClass: 'card-action-item phone', contactWay: contactWays.phone },
  mobileItem: { containerClass: 'card-action-item phone', contactWay: contactWays.mobile },
  emailItem: { containerClass: 'card-action-item email', contactWay: contactWays.email },
};

const customPlaces = [
  ['custom1Item', 'card-custom1-item'],
  ['custom2Item', 'card-custom2-item'],
] as const;

/** Slots for the first fields of a layout that lists its fields without slots. */
const listedSlots: readonly SlotName[] = ['primaryItem', 'secondaryItem'];

/** Assigns an item's fields to their places on a card. Views update when the fields' values change. */
export class CardFace {
  readonly cardStyle: string;
  readonly darkMode: boolean;
  readonly extra: CardStyle['extra'];
  readonly attachmentObjects: CardLine[] = [];
  readonly renderActions: CardContact[] = [];
  readonly customItems: readonly { readonly name: string; readonly field: LayoutField }[];
  readonly #lines: CardLine[] = [];
  /** The line that can have a companion. */
  readonly #amountLine: CardLine | undefined;

  /**
   * The order matters: lines must exist before the amount can be paired with its companion at the
   * end.
   */
  constructor(
    readonly item: CardItem,
    cardType: string | undefined,
    readonly isChild: boolean,
    readonly isSelectable: boolean,
  ) {
    const style = findCardStyle(cardType);
    const asChild = isChild ? style.asChild : undefined;
    this.extra = style.extra;
    this.darkMode = Boolean(style.isDark || asChild?.isDark);
    // Parts that don't apply are falsy and get filtered out. A selectable child card of the style
    // mstyle101 gets "avatar-card child background-dark-texture-3 card-no-border". The string
    // isn't computed again if `footerAction` changes later.
    this.cardStyle = [
      style.classes,
      style.extra === 'gauge' && !item.widgetItem && 'no-widget',
      style.extra === 'report' && unwrap(item.footerAction)?.id && 'footer-action-card',
      isChild && 'child',
      asChild?.classes,
      isSelectable && 'card-no-border',
    ]
      .filter(Boolean)
      .join(' ');
    this.customItems = customPlaces.flatMap(([slot, name]) => (item[slot] ? [{ name, field: item[slot] }] : []));
    // Lines and contacts appear in the order of the item's own keys.
    for (const slot of Object.keys(item)) if (isSlotName(slot)) this.#assignField(slot, style);
    // Styles with an `extra` don't list such fields.
    const listedFields = 'items' in item && !style.extra ? (item.items ?? []) : [];
    // As a line of text, an avatar would repeat the record's name.
    const textFields = listedFields.filter(({ rawDisplayType }) => rawDisplayType !== 'avatar');
    // Index 0 becomes the primary line and 1 the secondary one. From index 2 on, `listedSlots` has
    // no entry, so all further fields become tertiary lines.
    for (const [index, field] of textFields.entries())
      this.#addLine(listedSlots[index] ?? 'tertiaryItem', field, style);
    const { tertiaryItem, tertiarySubItem } = item;
    if (tertiarySubItem?.rawDisplayType !== 'openDeals') return;
    // Lines are matched by the identity of their field. If the tertiary field is missing or is an
    // attachment, there is no amount line and the other line stands alone.
    this.#amountLine = this.#lines.find(({ field }) => field === tertiaryItem);
    if (this.#amountLine) this.#amountLine.companion = this.#lines.find(({ field }) => field === tertiarySubItem);
  }

  /** Lists reuse their items for other records, so the alternative of an empty line must appear and disappear. */
  get renderObjects(): readonly CardLine[] {
    // The companion is left out only while the amount line shows its text. With an amount of 0 it
    // returns as a line of its own.
    const companionLine = this.#amountLine?.continuesInCompanion ? this.#amountLine.companion : undefined;
    return this.#lines.filter(
      (line) =>
        line !== companionLine &&
        !(line.place.replacesEmptySlot && unwrap(this.item[line.place.replacesEmptySlot]?.value)),
    );
  }

  get avatarItem(): LayoutField | undefined {
    const { avatarItem } = this.item;
    return avatarItem?.rendered ? avatarItem : undefined;
  }

  /** Empty unless both the score and the tier have a value, since one means little without the other. */
  get scoreAndTier(): string {
    // A score of 0 is a value: 0 and "A" give "0-A", but 0 and an empty tier give "".
    const [score, tier] = [this.item.scoreItem, this.item.tierItem].map((field) => unwrap(field?.value));
    return isEmpty(score) || isEmpty(tier) ? '' : `${score}-${tier}`;
  }

  get hasTaskBox(): boolean {
    return this.extra === 'task' && this.item.tertiarySubItem !== undefined;
  }

  get isCompleted(): boolean {
    // Compares the raw code, not the value meant for display.
    return unwrap(this.item.tertiarySubItem?.rawValue) === 'COMPLETE';
  }

  /** The plus marks a call without a report. */
  get hasPlus(): boolean {
    const { functionItem } = this.item;
    return this.extra === 'plus' && functionItem !== undefined && unwrap(functionItem.rawValue) !== 'CALLREPORT';
  }

  get syncStatus(): string {
    // An empty string means no badge, which is what child cards get whatever their status.
    return this.isChild ? '' : (unwrap(this.item.syncStatus) ?? '');
  }

  get isFavorite(): boolean {
    return Boolean(unwrap(this.item.isFavorite));
  }

  get hasActions(): boolean {
    return Boolean(unwrap(this.item.contextualActions)?.length);
  }

  #assignField(slot: SlotName, style: CardStyle): void {
    const field = this.item[slot];
    if (!field) return;
    const contact = contactPlaces[slot];
    if (contact) this.renderActions.push({ ...contact, field });
    this.#addLine(slot, field, style);
  }

  #addLine(slot: SlotName, field: LayoutField, style: CardStyle): void {
    // Slots without a place, such as the avatar, tier and score, are skipped here because other
    // members read them from the item.
    const place = linePlaces[slot];
    if (!place) return;
    // Decided once, so a field doesn't move between the lists if its display type changes later.
    const lines = unwrap(field.displayType) === 'attachment' ? this.attachmentObjects : this.#lines;
    lines.push(new CardLine(slot, place, field, style, this.darkMode));
  }
}
