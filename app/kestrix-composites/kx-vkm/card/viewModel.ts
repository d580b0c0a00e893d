/*
 * Connects a card's view to its item and turns taps into events of the element. When the card is
 * added to the page, `connected` builds a `CardFace`, which the view draws; the handlers later
 * read the item from that same face. Most handlers first consume the tap, so that the surrounding
 * row doesn't react, and then emit an event with the item's key. Favorites, tasks and selection
 * aren't changed here: the host has to act on the events.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { isObservable, observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import { openCardMenu } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/recordCard.ts';
import { isSecondTap } from '../../../shell/doubleTaps.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { CARD_OPEN_CONTEXTUAL_ACTIONS } from '../../../vocabulary/userActions.ts';
import type { ItemActionDetail } from '../bind-text/index.ts';
import { toContactLink } from '../shared/contactWays.ts';
import { buttonAction, consumeTap, emitEvent } from '../shared/elementEvents.ts';
import { openMap } from '../shared/externalLinks.ts';
import { FavoritesSwitch } from '../shared/favoritesSwitch.ts';
import { gaugeTextOf, gaugeValueOf } from '../shared/gaugeConfig.ts';
import { getInitials } from '../shared/initials.ts';
import { openTappedLink, richText, titleOf } from '../shared/richText.ts';
import { type CardContact, CardFace } from './cardFace.ts';
import type { CardLine } from './cardLine.ts';
import type { CardContextualActionDetail, CardItem, CardProperties } from './cardTypes.ts';

/** Returns a copy that keeps its value when the page reuses the item for another record. */
const copyKey = (itemKey: CardItem['itemKey'] | undefined) =>
  itemKey && !isObservable(itemKey) ? { ...itemKey, value: observable(itemKey.value?.peek()) } : itemKey;

/**
 * Uses `currentTarget`, so a tap on an icon inside the button still finds the button. It's only
 * set while the event is being dispatched, so this must not be called after an await.
 */
const nameOfButton = ({ currentTarget }: Event) =>
  currentTarget instanceof HTMLButtonElement ? currentTarget.value : '';

export class cardViewModel implements ViewModel<CardProperties> {
  readonly cardId: string;
  /** Contains one `CardFace`, or none without an item. It's a list so that a new face rebuilds the view. */
  readonly faces = observable<readonly CardFace[]>([]);
  readonly #favorites: ReadonlyObservable<boolean> = FavoritesSwitch.load();
  /**
   * Read once in the constructor. Setting `cardType` later has no effect, even if the card is
   * added to the page again.
   */
  readonly #cardType: string | undefined;

  readonly gaugeTextOf = gaugeTextOf;
  readonly gaugeValueOf = gaugeValueOf;
  readonly getInitials = getInitials;
  readonly openTappedLink = openTappedLink;
  readonly richText = richText;
  readonly toContactLink = toContactLink;
  readonly translate = say;
  readonly unwrap = unwrap;

  constructor(private readonly context: ViewModelContext<CardProperties>) {
    this.cardId = `card_${context.uniqueId}`;
    this.#cardType = context.properties.cardType;
    context.element.classList.add('kx-vkm-component');
  }

  /**
   * The star needs both the card's own property and the general switch.
   */
  get showFavorite(): boolean {
    return this.context.properties.showFavorite && this.#favorites.value;
  }

  /**
   * The index 2 gives position 3, and a missing index gives 1.
   */
  get position(): number {
    return (this.context.properties.index ?? 0) + 1;
  }

  /**
   * Compares the item by identity, so an equal but different object builds a new face, as does a
   * change of `isChild` or `isSelectable`.
   */
  connected({ properties: { item, isChild = false, isSelectable } }: ViewModelContext<CardProperties>): void {
    const [currentFace] = this.faces.peek();
    // A card that was only moved keeps its content.
    if (
      currentFace &&
      currentFace.item === item &&
      currentFace.isChild === isChild &&
      currentFace.isSelectable === isSelectable
    )
      return;
    // With `||`, an empty `cardType` falls back to the item's own style too.
    this.faces.value = item ? [new CardFace(item, this.#cardType || item.templateType, isChild, isSelectable)] : [];
  }

  showContextualActions(event: Event): void {
    consumeTap(event);
    const item = this.#item;
    // Copied before the menu opens. By the time an action is chosen, the item may already stand
    // for another record, and the action would go to the wrong one.
    const itemKey = copyKey(item?.itemKey);
    logGesture(CARD_OPEN_CONTEXTUAL_ACTIONS, unwrap<{ readonly name: string } | undefined>(item?.itemKey)?.name);
    openCardMenu({
      items: item?.contextualActions.peek() ?? [],
      // Passes the copied key explicitly, because the handler's default is the key of the item as
      // it is at that moment.
      callback: (action) => this.cardContextualActionHandler(action, itemKey),
      parentId: this.cardId,
      title: item ? titleOf(item) : '',
    });
  }

  /**
   * Taps on contacts act at once and can use the default key. Only the menu has to bring its own.
   */
  cardContextualActionHandler(action: CardContextualActionDetail['action'], itemKey = this.#item?.itemKey): void {
    this.#raise('cardContextualAction', { action, itemKey });
  }

  anchorClickHandler(event: Event, { data: { contactWay, field } }: { readonly data: CardContact }): void {
    consumeTap(event);
    this.cardContextualActionHandler(buttonAction(contactWay.actionType, String(unwrap(field.value))));
  }

  /** Phone numbers and email addresses in custom places act like those in the contact row. */
  handleItemAction({ detail }: CustomEvent<ItemActionDetail>): void {
    if ('action' in detail) this.cardContextualActionHandler(detail.action);
  }

  cardToggleFavorite(event: Event): void {
    consumeTap(event);
    // The tap is consumed before this check, so the second tap of a double tap is ignored here but
    // doesn't reach the row either.
    if (!isSecondTap()) this.#raise('cardToggleFavorite');
  }

  cardToggleTask(event: Event): void {
    consumeTap(event);
    if (!isSecondTap()) this.#raise('cardToggleTask');
  }

  cardSelection(event: Event): void {
    consumeTap(event);
    // The button stays clickable while the card is selected, so the repeated tap must be dropped
    // here.
    if (!this.context.properties.selected) this.#raise('cardSelection', { index: this.position });
  }

  cardButtonActionHandler(event: Event): void {
    consumeTap(event);
    const action = buttonAction(nameOfButton(event));
    this.#raise('cardButtonAction', { action, related: this.context.properties.stripTitle });
  }

  proposalActionClickHandler(event: Event): void {
    consumeTap(event);
    // Bypasses `#raise`, which would add the item's key.
    emitEvent(this.context.element, 'cardButtonAction', { action: buttonAction(nameOfButton(event)) });
  }

  /** Doesn't stop the event, so the host receives the tap too. */
  openAddress(_event: Event, { data }: { readonly data: CardLine }): void {
    // Takes the line's text, so the map searches for what the user sees.
    openMap(data.text);
  }

  get #item() {
    return this.faces.peek()[0]?.item;
  }

  #raise(type: string, detail?: object): void {
    // `detail` is spread last so that its `itemKey` replaces the current one. The menu's copied
    // key depends on this order.
    emitEvent(this.context.element, type, { itemKey: this.#item?.itemKey, ...detail });
  }
}
