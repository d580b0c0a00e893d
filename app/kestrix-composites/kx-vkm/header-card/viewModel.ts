/*
 * Turns the header card's properties into what the view shows, and taps into events on the
 * element. Actions flow from `primaryActions` through `splitActions` into the `actions`
 * observable, which serves both the edit button and the menu. A pick from an action sheet either
 * opens the next sheet or raises `primaryActionSelection`, so the host hears of a choice once it
 * is final. The class itself changes no record, but leaves that to the host.
 */
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import { openActionSheet } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/recordSummary.ts';
import type { ContextualAction } from '../../../layout/contextualAction.ts';
import type { FilledField, LayoutField } from '../../../layout/layoutField.ts';
import { getBackgroundStyleClass } from '../../../shell/backgroundMapping.ts';
import { isSecondTap } from '../../../shell/doubleTaps.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { isEmpty } from '../../../templates/record.ts';
import type { SyncStatus } from '../../../templates/templateItem.ts';
import { isFlagOff } from '../../../templates/values/flagFacts.ts';
import {
  HEADER_ACTION_CLOSE,
  HEADER_EDIT_ACTION,
  HEADER_OPEN_PRIMARY_ACTIONS,
  HEADER_PRIMARY_ACTION_SELECTION,
} from '../../../vocabulary/userActions.ts';
import type { ItemActionDetail } from '../bind-text/index.ts';
import type { CardButtonActionDetail, CardItem } from '../card/index.ts';
import type { StripTitle } from '../card-strip/index.ts';
import { buttonAction, consumeTap, emitEvent } from '../shared/elementEvents.ts';
import { FavoritesSwitch } from '../shared/favoritesSwitch.ts';
import { gaugeValueOf } from '../shared/gaugeConfig.ts';
import { getInitials } from '../shared/initials.ts';
import {
  editAction,
  type HeaderAction,
  type OfferedAction,
  type PrimaryActionSelectionDetail,
  splitActions,
  toHeaderAction,
} from './headerActions.ts';

/**
 * The `as const` keeps the slot names as literal types, from which `Slot` and the element's
 * properties are derived. Each slot is also declared in `metadata.ts`.
 */
const lines = [
  { slot: 'secondaryItem', name: 'header-subtitle' },
  { slot: 'tertiaryItem', name: 'header-tagline' },
  { slot: 'tertiarySubItem', name: 'header-second-tagline' },
  { slot: 'quaternaryItem', name: 'header-more-info' },
] as const;

const contactSlots = ['phoneItem', 'mobileItem', 'emailItem'] as const;

type Slot =
  | (typeof lines)[number]['slot']
  | (typeof contactSlots)[number]
  | 'avatarItem'
  | 'primaryItem'
  | 'primaryItemAlternative'
  | 'footerItem'
  | 'widgetItem';

export interface HeaderCardProperties extends Partial<Record<Slot, LayoutField | undefined>> {
  showBack?: boolean | undefined;
  /** Type of the record. Its name determines the sky background. */
  objectTitle?: { readonly name: string; readonly label: string; readonly icon?: string | undefined } | undefined;
  syncStatus?: SyncStatus | undefined;
  /** "mstyle102" puts the lines below each other. All other styles use two columns. */
  cardType?: string | undefined;
  /**
   * Not optional, because the metadata gives it a default.
   */
  showFavorite: boolean;
  isFavorite?: boolean | undefined;
  /** Cards at the bottom of the header. */
  headerCards?:
    | {
        readonly items: ReadonlyObservable<readonly CardItem[]>;
        readonly metadata: StripTitle & { readonly templateType: string | undefined };
      }
    | undefined;
  primaryActions?: readonly ContextualAction[] | undefined;
  /**
   * Sent along with `primaryActionSelection` and `toggleFavorite`, so that the host knows which
   * record is meant.
   */
  itemKey?: FilledField | undefined;
}

export class headerViewModel implements ViewModel<HeaderCardProperties> {
  readonly collapseHeader = observable(false);
  /**
   * Starts with an empty split, so that the view and the methods can read it before `connected`
   * has run.
   */
  readonly actions = observable(splitActions([]));
  readonly showAvatar = observable(false);
  readonly hasFavorites = FavoritesSwitch.load();

  readonly lines = lines;
  readonly contactSlots = contactSlots;
  readonly getInitials = getInitials;
  readonly translate = say;
  readonly unwrap = unwrap;

  constructor(private readonly context: ViewModelContext<HeaderCardProperties>) {
    context.element.classList.add('kx-vkm-component', 'vk-header-padding');
  }

  get sky(): string {
    return getBackgroundStyleClass(this.#objectName ?? '');
  }

  get titleItem(): LayoutField | undefined {
    const { primaryItem, primaryItemAlternative } = this.context.properties;
    // The alternative is returned even if it's empty or missing too, so callers have to cope with
    // undefined.
    return this.hasValue(primaryItem) ? primaryItem : primaryItemAlternative;
  }

  get gaugeValue(): number {
    const { widgetItem } = this.context.properties;
    return widgetItem ? gaugeValueOf(widgetItem) : 0;
  }

  readonly hasValue = (field: LayoutField | undefined): boolean => !isEmpty(unwrap(field?.value));

  /** A flag shows its label while it's set, and is hidden otherwise. Some records use "N" for false. */
  readonly isShown = (field: LayoutField | undefined): boolean =>
    field !== undefined && this.hasValue(field) && unwrap(field.value) !== false && !isFlagOff(field);

  /** True for texts such as "in 3 opportunities", which continue an amount. */
  readonly continuesAmount = (field: LayoutField | undefined): boolean => field?.rawDisplayType === 'openDeals';

  connected(): void {
    // Set only here: a new `avatarItem` on a connected element doesn't change `showAvatar`.
    this.showAvatar.value = Boolean(this.context.properties.avatarItem?.rendered);
    this.#updateActions();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    // The actions are the one property whose derived state is stored. The getters read the others
    // when asked.
    if (property === 'primaryActions') this.#updateActions();
  }

  collapse(): void {
    this.collapseHeader.value = true;
  }

  expand(): void {
    this.collapseHeader.value = false;
  }

  isCollapsed(): boolean {
    return this.collapseHeader.peek();
  }

  goBack(): void {
    emitEvent(this.context.element, 'primaryAction', undefined);
  }

  /**
   * With choices for a series, this opens the question and logs nothing yet, since the pick is
   * logged later. Otherwise it reports the constant `editAction`, not the object that the host
   * passed.
   */
  edit(): void {
    const { editChoices } = this.actions.peek();
    if (editChoices) this.#showActions(editChoices.childActions, editChoices.text);
    else {
      this.#raiseAction(editAction);
      logGesture(HEADER_EDIT_ACTION, this.#objectName);
    }
  }

  openActions(event: Event): void {
    event.stopPropagation();
    logGesture(HEADER_OPEN_PRIMARY_ACTIONS, this.#objectName);
    this.#showActions(this.actions.peek().filteredActions);
  }

  toggleFavorite(event: Event): void {
    event.stopPropagation();
    // A double tap would otherwise ask the host to toggle twice, which undoes the change.
    if (!isSecondTap()) emitEvent(this.context.element, 'toggleFavorite', { itemKey: this.context.properties.itemKey });
  }

  itemAction({ detail }: CustomEvent<ItemActionDetail>): void {
    // Sends the detail on from the header's own element, which is where the host listens.
    emitEvent(this.context.element, 'itemAction', detail);
  }

  cardButtonAction(event: CustomEvent<CardButtonActionDetail | null>): void {
    // Runs before the check, so that the tap is also consumed if there's no detail to pass on.
    consumeTap(event);
    if (event.detail) emitEvent(this.context.element, 'cardButtonAction', event.detail);
  }

  /** Emits a copy, since the title belongs to the host and is also sent with other events. */
  showMore(event: CustomEvent<StripTitle | null>): void {
    event.stopPropagation();
    if (!event.detail) return;
    emitEvent(this.context.element, 'cardButtonAction', { ...event.detail, action: buttonAction('showMore') });
  }

  get #objectName(): string | undefined {
    return this.context.properties.objectTitle?.name;
  }

  #updateActions(): void {
    const { element, properties } = this.context;
    // An undefined list keeps the previous actions. A host that wants to remove them has to pass
    // an empty array.
    if (properties.primaryActions) this.actions.value = splitActions(properties.primaryActions);
    // Runs even without actions, so a header that never got any has the class as soon as it is
    // connected.
    element.classList.toggle('no-filtered-actions', this.actions.peek().filteredActions.length === 0);
  }

  #showActions(items: readonly OfferedAction[], description?: string, title?: string): void {
    openActionSheet({ items, description, title, callback: (picked) => this.#select(picked) });
  }

  /**
   * Handles the result of each sheet, where null means that the user closed it. An action with
   * children leads to another sheet, whose pick comes back here, so questions can be nested. For
   * example, "Delete" opens "Delete this record?", and the answer "delete.confirm" is raised with
   * the value DELETE and the selected choice CONFIRM.
   */
  #select(picked: OfferedAction | null): void {
    if (!picked) {
      logGesture(HEADER_ACTION_CLOSE, this.#objectName);
      return;
    }
    // A choice may have no name, as with "apptRecurEdit.series", and is then logged by its id.
    logGesture(HEADER_PRIMARY_ACTION_SELECTION, picked.name ?? ('id' in picked ? picked.id : undefined));
    if (!picked.children) {
      this.#raiseAction(toHeaderAction(picked));
      return;
    }
    const { childActions, text } = picked.children;
    // A question says enough without a title.
    this.#showActions(childActions, text, text ? undefined : picked.label);
  }

  #raiseAction(action: HeaderAction): void {
    const { element, properties } = this.context;
    emitEvent<PrimaryActionSelectionDetail>(element, 'primaryActionSelection', { action, itemKey: properties.itemKey });
  }
}
