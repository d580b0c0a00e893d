import { unwrap } from 'kxs/kxobservable';
import type { LayoutField } from '../../../layout/layoutField.ts';
import type { SlotName } from '../../../layout/layoutTemplate.ts';
import { isEmpty } from '../../../templates/record.ts';
import type { CardStyle, LineCount } from './cardStyles.ts';

interface Place {
  readonly name: string;
  readonly lines?: LineCount;
  readonly valueClasses?: string;
  readonly labelClasses?: string;
  /** If set, this place is only shown while that slot is empty. */
  readonly replacesEmptySlot?: SlotName;
}

const footerText = { valueClasses: 'card-footer-item-text', labelClasses: 'card-footer-item-text' };

/** The places that are lines of text. */
export const linePlaces: Readonly<Partial<Record<SlotName, Place>>> = {
  primaryItem: { name: 'card-primary-item', lines: 2 },
  primaryItemAlternative: { name: 'card-primary-item', lines: 2, replacesEmptySlot: 'primaryItem' },
  secondaryItem: { name: 'card-secondary-item', lines: 1 },
  secondaryItemAlternative: { name: 'card-secondary-item', lines: 1, replacesEmptySlot: 'secondaryItem' },
  tertiaryItem: { name: 'card-tertiary-item', lines: 1 },
  tertiarySubItem: { name: 'card-tertiary-sub-item', lines: 1 },
  quaternaryItem: { name: 'card-quaternary-item', lines: 1, valueClasses: 'card-quaternary-item-text' },
  footerItem: { name: 'card-footer-item', lines: 1, ...footerText },
  footerSubItem: { name: 'card-footer-sub-item', lines: 1, ...footerText },
  primaryIndicator: { name: 'card-primary-indicator', valueClasses: 'kx-vkm-truncate' },
  activeIndicatorItem: { name: 'card-active-indicator', lines: 1 },
  typeItem: { name: 'card-type-item', lines: 1 },
  iconItem: { name: 'card-icon-item', valueClasses: 'vk-hidden', labelClasses: 'vk-hidden' },
  addressItem: { name: 'card-address-item', lines: 3 },
};

const truncateClasses = {
  1: 'kx-vkm-truncate',
  2: 'kx-vkm-multi-truncate',
  3: 'kx-vkm-multi-truncate3',
  4: 'kx-vkm-multi-truncate4',
} as const;

/** Flags whose value is already a word. */
const flagsWithText: ReadonlySet<string | undefined> = new Set(['primary', 'owner', 'critical', 'external']);

const join = (...classes: readonly (string | false | undefined)[]) => classes.filter(Boolean).join(' ');

/** Line of a card. Views update when the field changes. */
export class CardLine {
  readonly isAddress: boolean;
  /** Whether the line ends with a link icon. */
  readonly hasLinkIcon: boolean;
  /** Line that continues this line's amount, as in "€184,000 in 3 opportunities". */
  companion: CardLine | undefined;
  readonly #containerClass: string;
  /** True if the field shows its label instead of "true", and nothing instead of "false". */
  readonly #isFlag: boolean;

  constructor(
    slot: SlotName,
    readonly place: Place,
    readonly field: LayoutField,
    style: CardStyle,
    private readonly isDark: boolean,
  ) {
    const lines = style.lines?.[slot === 'primaryItemAlternative' ? 'primaryItem' : slot] ?? place.lines;
    this.#containerClass = join(place.name, lines && truncateClasses[lines]);
    this.#isFlag = unwrap(field.type) === 'boolean' && !flagsWithText.has(unwrap(field.displayType));
    this.isAddress = slot === 'addressItem';
    this.hasLinkIcon = style.extra === 'account' && slot === 'secondaryItem';
  }

  get classes(): string {
    if (!this.#isEmpty) return this.#containerClass;
    return join(this.#containerClass, 'card-item-empty', this.#isAwaited && 'card-item-awaited');
  }

  get icon(): string {
    return this.field.rendered === false ? '' : (unwrap(this.field.icon) ?? '');
  }

  get iconClasses(): string {
    return unwrap(this.field.iconClasses) || (this.isDark ? '' : 'icon-dark');
  }

  get text(): string {
    const { value, rendered, showLabel, label = '' } = this.field;
    if (rendered === false) return '';
    if (this.#showsLabel) return this.#isFlag || showLabel ? label : '';
    return this.#isFlag ? '' : String(unwrap(value) ?? '');
  }

  /** Whether the companion continues this line's text. If this line has no amount, the companion is a separate line. */
  get continuesInCompanion(): boolean {
    return this.companion !== undefined && this.#isAmount && !this.#isEmpty;
  }

  get textClasses(): string {
    const { place, field } = this;
    if (this.#showsLabel) return join(place.labelClasses, unwrap(field.labelClasses));
    return join(place.valueClasses, this.#isAmount && 'card-amount', unwrap(field.valueClasses));
  }

  get #showsLabel(): boolean {
    const value = unwrap(this.field.value);
    return value === true || (value === 'true' && (this.#isFlag || this.field.showLabel));
  }

  get #isAmount(): boolean {
    return unwrap(this.field.displayType) === 'currency';
  }

  /** Whether the text may still arrive, such as the meaning of a code. The line then keeps its space. */
  get #isAwaited(): boolean {
    const { rawValue, link } = this.field;
    return !this.#isFlag && !this.#isAmount && !(isEmpty(unwrap(rawValue)) && isEmpty(unwrap(link)));
  }

  get #isEmpty(): boolean {
    const { value, rawValue } = this.field;
    return !unwrap(value) || (this.#isAmount && unwrap(rawValue) === 0);
  }
}
