/*
 * Carries out what the user does on the cards of the chosen pin: opening a record, marking it as a
 * favorite, getting directions or running another action. Two of the handlers get only an item key
 * from their event, so they look up the record among the cards that are currently shown. Opening a
 * record needs no lookup, because its event data already holds the card. The handlers are arrow
 * functions in fields, so they keep `this` when they are passed on as callbacks.
 */
import { unwrap } from 'kxs/kxobservable';
import { model, state } from 'vkcore';
import type { CardContextualActionDetail, CardDetail } from '../../kestrix-composites/kx-vkm/card/index.ts';
import { openMap } from '../../kestrix-composites/kx-vkm/shared/externalLinks.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { type ChosenAction, handleAction, toggleFavorite } from '../../recordActions/handleAction.ts';
import { followLeadConversion } from '../../recordActions/leadConversion.ts';
import { reportMissingRecord } from '../../recordActions/missingRecord.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { ItemKey } from '../../templates/findItems.ts';
import { AROUND_ME_GO_TO_SUMMARY, NAVIGATION_ACTION_SUMMARY } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { pinIdOf } from './geo.ts';
import type { LocatedRecord, NearbyType } from './locatedRecords.ts';
import { directionsAction, type PinCard, type PinCards } from './pinCards.ts';

interface PinContext {
  readonly stateId: string;
  readonly pinCards: PinCards;
  labelOf(type: NearbyType): string | undefined;
  /** Returns the key of a type's records in the state store. */
  listKeyOf(type: NearbyType): string;
}

/** Handles the actions on the cards of a pin. */
export class PinActions {
  constructor(private readonly pin: PinContext) {}

  readonly goToSummary = (_event: Event, { data: { record } }: { readonly data: PinCard }): void => {
    handleNavigation(NAVIGATION_ACTION_SUMMARY, record.objectName, record.row, AROUND_ME_GO_TO_SUMMARY);
  };

  readonly toggleFavorite = ({ detail }: CustomEvent<CardDetail>): void => {
    const record = this.#find(detail.itemKey);
    if (!record) return;
    const { objectName, row } = record;
    logGesture(Constants.AROUND_ME_TOGGLE_FAVORITE, objectName);
    const key = this.pin.listKeyOf(objectName);
    const rows = state.store.getState().list[key]?.data;
    // The store may have no list under this key, or data of another kind. The favorite is then
    // toggled without a collection.
    const collection = rows instanceof model.CollectionOfRows ? rows : undefined;
    toggleFavorite(row, { objectName, type: 'list' }, key, collection);
  };

  readonly cardActionHandler = (event: CustomEvent<CardContextualActionDetail>): void => {
    event.preventDefault();
    const action: ChosenAction = event.detail.action;
    const record = this.#find(event.detail.itemKey);
    if (!record) {
      reportMissingRecord();
      return;
    }
    // `PinCards` adds this action to the layout's own ones, so it's handled here and never reaches
    // `handleAction`.
    if (action.value === directionsAction) {
      logGesture(Constants.AROUND_ME_GET_DIRECTIONS, record.objectName);
      openMap(pinIdOf(record.geoCoords));
      return;
    }
    logGesture(Constants.AROUND_ME_CONTEXTUAL_ACTION, record.objectName, { ACTION: action.name });
    // Converting a lead waits until `followLeadConversion` has resolved, while other actions run
    // at once.
    if (action.name === 'convertLeadToOpty')
      void followLeadConversion(this.pin.stateId, record.row).then(() => this.#runAction(action, record));
    else this.#runAction(action, record);
  };

  #find(key: ItemKey | undefined): LocatedRecord | undefined {
    // Key values may be observables or plain values, so both sides are unwrapped first. The
    // comparison is strict: 7 doesn't match "7".
    const isFound = ({ item: { itemKey } }: PinCard) =>
      itemKey?.name === key?.name && unwrap(itemKey?.value) === unwrap(key?.value);
    return this.pin.pinCards.carouselDataObs.peek().find(isFound)?.record;
  }

  #runAction(action: ChosenAction, { objectName, row }: LocatedRecord): void {
    const { stateId } = this.pin;
    // Custom actions get a state id of their own: with the state id "nearby", they use
    // "nearby-commit", and others use "nearby".
    handleAction(action, objectName, row, model.UserActionType.CARD_CONTEXT_ITEM_ACTION, {
      stateId: action.value === Constants.ACTION_CUSTOM ? `${stateId}-commit` : stateId,
      storeType: 'list',
      key: row.getPrimaryKeyValue(),
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular: this.pin.labelOf(objectName),
    });
  }
}
