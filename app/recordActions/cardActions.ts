/*
 * Handles what the user does with the cards of a standalone list: opening a record, toggling a
 * favorite or task, and choosing an action from a card's menu. The handlers receive an item key
 * and look up its row at that moment, since the list may have changed after the card was drawn.
 * Menu actions go through `contextualActionHandler`, which treats dismissals and lead conversions
 * separately. The owner must call `end` when it's done with the list.
 */
import { model } from 'vkcore';
import type { CardContextualActionDetail, CardDetail } from '../kestrix-composites/kx-vkm/card/index.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import type { ObjectList } from '../records/list/objectList.ts';
import { reportWriteFailures } from '../records/saving/writeFailures.ts';
import { logGesture } from '../shell/userActionLog.ts';
import type { TemplateItem } from '../templates/templateItem.ts';
import { Constants, type UserActionId } from '../vocabulary/index.ts';
import { CallDismissal } from './callDismissal.ts';
import { type ChosenAction, handleAction, toggleFavorite, toggleTask } from './handleAction.ts';
import { followLeadConversion } from './leadConversion.ts';
import { reportMissingRecord } from './missingRecord.ts';

const { CARD_CONTEXT_ITEM_ACTION, LIST_ITEM_ACTION, LIST_TOGGLE_FAVORITE } = model.UserActionType;

/** List whose records are shown on their own, not as part of another record. */
interface StandaloneList extends Pick<ObjectList, 'objectName' | 'stateId' | 'records' | 'storeType'> {
  /** Hides a record that the user has dealt with, until the local data no longer contains it. */
  hideRecord(row: model.Row): void;
}

/** Actions for the cards of a list. */
export class CardActions {
  readonly #dismissal: CallDismissal;

  constructor(
    private readonly list: StandaloneList,
    private readonly labelSingular: string,
    private readonly openingGesture: UserActionId | model.UserActionType = LIST_ITEM_ACTION,
  ) {
    // The record is hidden only after the dismissal was saved. A failed save leaves its error
    // under the same `stateId` that is passed to `reportWriteFailures`.
    this.#dismissal = new CallDismissal(list.stateId, (row) => list.hideRecord(row));
    reportWriteFailures(list.stateId, list.objectName);
  }

  /**
   * The handlers are arrow functions, so `this` stays correct when they are passed as event
   * listeners.
   */
  readonly gotoSummary = (_event: Event, { data }: { readonly data: TemplateItem }): void => {
    const row = this.list.records.findRow(data.itemKey);
    if (row) handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, this.list.objectName, row, this.openingGesture);
  };

  readonly toggleFavorite = ({ detail }: CustomEvent<CardDetail>): void => {
    const { objectName, stateId, records, storeType: type } = this.list;
    // Logged before the lookup, so the gesture counts even if the row is gone.
    logGesture(LIST_TOGGLE_FAVORITE, objectName);
    const row = records.findRow(detail.itemKey);
    if (row) toggleFavorite(row, { objectName, type }, stateId, records.collection);
  };

  readonly toggleTask = ({ detail }: CustomEvent<CardDetail>): void => {
    const { objectName, stateId, records, storeType } = this.list;
    const row = records.findRow(detail.itemKey);
    if (!row) return;
    void records.keepInPlace(row, toggleTask(row, { objectName }, stateId, storeType));
  };

  readonly contextualActionHandler = ({ detail }: CustomEvent<CardContextualActionDetail>): void => {
    const action: ChosenAction = detail.action;
    const row = this.list.records.findRow(detail.itemKey);
    if (!row) reportMissingRecord();
    else if (action.value === Constants.ACTION_DISMISS_CTL) this.#dismissal.dismiss(row);
    else if (action.name === 'convertLeadToOpty')
      void followLeadConversion(this.list.stateId, row).then(() => this.#act(action, row));
    else this.#act(action, row);
  };

  /**
   * Without this, participants that arrive late could still trigger a dismissal.
   */
  end(): void {
    this.#dismissal.end();
  }

  /**
   * A custom action gets its own key, such as "leads-commit" for the list "leads", which keeps its
   * result apart from the list's entry in the store.
   */
  #act(action: ChosenAction, row: model.Row): void {
    const { objectName, stateId, storeType } = this.list;
    handleAction(action, objectName, row, CARD_CONTEXT_ITEM_ACTION, {
      stateId: action.value === Constants.ACTION_CUSTOM ? `${stateId}-commit` : stateId,
      storeType,
      key: row.getPrimaryKeyValue(),
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular: this.labelSingular,
    });
  }
}
