/*
 * Turns events from chat messages into navigation, changes to records or new messages from the
 * user. The handlers are arrow functions in fields, so they keep their `this` when passed on as
 * plain callbacks, and they take the record and its key from the event's `detail`. `actOnNewest`
 * works apart from them: it looks at the conversation and compares ids with state that this object
 * has held since it was created, so the same instance has to serve the chat for as long as the
 * screen is open.
 */
import { unwrap } from 'kxs/kxobservable';
import { bot, model, state } from 'vkcore';
import type {
  BotMessageEvent,
  HomeSelection,
  RecordSelection,
} from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import {
  type ChosenAction,
  handleAction,
  toggleFavorite,
  toggleObjective,
  toggleTask,
} from '../recordActions/handleAction.ts';
import { followLeadConversion } from '../recordActions/leadConversion.ts';
import type { ChildObject } from '../shell/navigationParameters.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { findItemUsingKey, findRowUsingKey, type ItemKey } from '../templates/findItems.ts';
import { itemsOf } from '../templates/record.ts';
import {
  BOT_ITEM_ACTION,
  NAVIGATION_ACTION_CHILD_DRILLDOWN,
  NAVIGATION_ACTION_CHILD_LIST,
  NAVIGATION_ACTION_HOME_LIST,
  NAVIGATION_ACTION_MENU,
} from '../vocabulary/constants.ts';
import { Constants } from '../vocabulary/index.ts';
import { answeredRecords } from './answeredRecords.ts';
import { type Chat, captureCard, openPreparedForm, runDeviceAction, runUserAction } from './requestedActions.ts';
import { getTranslatedText } from './texts.ts';

export type { Chat } from './requestedActions.ts';

const { BOT_CLICK_ACTION, BOT_PICK_ONE_ACTION } = model.UserActionType;

/**
 * A missing key value gives an empty string instead of "undefined". The result becomes part of an
 * id: key 42 leads to `toggle_task_42`.
 */
const keyText = ({ value }: ItemKey) => String(unwrap(value) ?? '');

const findIn = (rows: model.CollectionOfRows | undefined, key: ItemKey | undefined): model.Row | undefined =>
  key && findRowUsingKey(rows?.rows ?? [], key);

/**
 * Handles taps in the chat, and the actions that the assistant requests. The members are handlers for
 * `kx-vkm-bot-message`.
 */
export class ChatActions {
  /** Messages up to this id are older than the screen. They don't trigger actions. */
  readonly #idWhenOpened = Number(bot.newMessageId());
  /**
   * Ids are never removed, so an answer counts as handled for as long as this object exists.
   */
  readonly #handledIds = new Set<string>();

  constructor(readonly chat: Chat) {}

  /**
   * Home cards come first, then records to open. What remains is a choice from a list, where
   * `index` counts from 0 but the user's answer counts from 1: tapping index 0 sends "1".
   * `cardSelected` sends its index unchanged.
   */
  readonly gotoSummary = (event: BotMessageEvent<'itemSelection'>): void => {
    event.preventDefault();
    const { detail } = event;
    if (detail.home) this.#openHomeCard(detail);
    else if (detail.drillDown) this.#openRecord(detail);
    else if (detail.index !== undefined && detail.index >= 0)
      this.#sendNumber(detail.index + 1, detail.related?.name, detail.row);
  };

  /** Sends the number of the card as the user's answer. */
  readonly cardSelected = ({ detail }: BotMessageEvent<'cardSelection'>): void =>
    this.#sendNumber(detail.index, detail.related?.name, detail.row);

  /**
   * An action on a child runs on the parent's row. The child itself is only identified by
   * `childObject`, which combines `childProps` with the item's key, and the object name is then
   * `resourceName`.
   */
  readonly primaryActionHandler = ({ detail }: BotMessageEvent<'contextualActionSelection'>): void => {
    const { row, parentRow, childProps, itemKey, resourceName, related } = detail;
    const action: ChosenAction = detail.action;
    const objectName = (detail.isChild ? resourceName : related?.name) ?? '';
    const targetRow = detail.isChild ? parentRow : row;
    if (!targetRow || !itemKey) return;
    const isCall = action.value === Constants.ACTION_CALL || action.value === Constants.ACTION_MOBILE;
    if (!detail.isChild) bot.noteOpenedRecord(targetRow, isCall ? new bot.BotDeviceAction('CALL') : undefined);
    const { stateId } = this.chat;
    // A closure, because a lead conversion has to delay it. Custom actions get a state id of their
    // own: "chatbot" would become "chatbot-commit".
    const runAction = () =>
      handleAction(action, objectName, targetRow, Constants.BOT_CONTEXT_ITEM_ACTION, {
        stateId: action.value === Constants.ACTION_CUSTOM ? `${stateId}-commit` : stateId,
        storeType: 'list',
        key: targetRow.getPrimaryKeyValue(),
        childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
        labelSingular: related?.labelSingular,
        childObject: detail.isChild && childProps ? { ...childProps, itemKey } : undefined,
      });
    // For a conversion, the action starts only after the promise of `followLeadConversion` is
    // fulfilled. All other actions start at once.
    if (action.name === 'convertLeadToOpty') void followLeadConversion(stateId, targetRow).then(runAction);
    else runAction();
  };

  /**
   * Within the body, the bare name `toggleFavorite` is the imported function, since a field is
   * only reachable through `this`. A tap whose row isn't found is neither logged nor carried out.
   */
  readonly toggleFavorite = ({ detail }: BotMessageEvent<'toggleFavorite'>): void => {
    const row = findIn(detail.rows, detail.itemKey);
    const objectName = detail.relatedObject?.name ?? '';
    if (!row) return;
    logGesture(Constants.BOT_TOGGLE_FAVORITE, objectName);
    toggleFavorite(row, { objectName, type: 'list' }, this.chat.stateId, detail.rows);
  };

  readonly toggleTask = ({ detail }: BotMessageEvent<'toggleTask'>): void => {
    const { rows, itemKey, relatedObject } = detail;
    const row = findIn(rows, itemKey);
    if (row && itemKey)
      void toggleTask(row, { objectName: relatedObject?.name ?? '' }, `toggle_task_${keyText(itemKey)}`, 'bot');
  };

  readonly toggleObjective = ({ detail }: BotMessageEvent<'toggleObjective'>): void => {
    const { rows, itemKey, resourceName = '' } = detail;
    // Objectives aren't rows of their own. The tapped one is looked up among the
    // `ActivityObjectives` of the first row, and both are passed on.
    const row = rows?.rows[0];
    const objective = itemKey && findItemUsingKey(itemsOf(row?.currentValues, 'ActivityObjectives'), itemKey);
    if (!row || !objective) return;
    logGesture(Constants.BOT_TOGGLE_OBJECTIVE, resourceName);
    toggleObjective(`toggle_objective_${keyText(itemKey)}`, resourceName, objective, row);
  };

  readonly showMore = (event: BotMessageEvent<'showMore'>): void => {
    event.stopPropagation();
    const { rows, name = '', isChild, resourceName = '', parentRow, childProps } = event.detail;
    this.#leave();
    if (isChild && childProps) {
      handleNavigation(NAVIGATION_ACTION_CHILD_LIST, resourceName, parentRow, Constants.BOT_SHOW_MORE, {
        childObject: childProps,
      });
      return;
    }
    // The records are stored before the navigation starts, so that they are in place when the list
    // opens.
    if (rows) answeredRecords.put(rows, Constants.ROUTER_STATE_BOT);
    handleNavigation(Constants.NAVIGATION_ACTION_BOT_LIST, name, undefined, Constants.BOT_SHOW_MORE, {
      header: getTranslatedText('TBQ_HEADER'),
    });
  };

  readonly displayListSelected = ({ detail: option }: BotMessageEvent<'displayListSelection'>): void => {
    const { type, label, value, payload, userInputText, confirmResponse } = option;
    logGesture(BOT_CLICK_ACTION, Constants.ROUTER_STATE_BOT, { botMessage: type });
    // Checked before `canAsk()`, because a form can also be opened while the assistant can't be
    // asked. A `confirmCreateAfterNoResponse` option without `confirmResponse` is treated like any
    // other button.
    const opensForm = type === 'useCreateForms' || (type === 'confirmCreateAfterNoResponse' && confirmResponse);
    if (opensForm) openPreparedForm(this.chat, option);
    else if (!this.chat.canAsk()) {
      // The assistant can't save offline, but the form can.
      if (payload && confirmResponse && bot.canAnswer(payload))
        openPreparedForm(this.chat, { ...option, type: 'useCreateForms' }, getTranslatedText('TBQ_SAVE_OFFLINE'));
    } else if (payload) void state.store.dispatch(bot.addPostback({ payload, displayLabel: userInputText || label }));
    else if (type && label) this.chat.say(value ?? label, label);
  };

  /**
   * Performs the action that the latest answer requests, such as a call, but only once for each answer. Call this
   * whenever the conversation changes.
   */
  actOnNewest(messages: readonly bot.BotMessage[]): void {
    // Messages that only display a text, and reminders, are skipped, so they don't hide the action
    // of an answer before them. Messages without a `userAction` do count, including the user's
    // own.
    const newest = messages.findLast(
      ({ userAction, isReminder }) => userAction?.type !== bot.BotUserActionType.DISPLAY_MESSAGE && !isReminder,
    );
    // If the user wrote last, nothing runs, even if an earlier answer requested an action. Ids are
    // compared as numbers: with 17 at opening, message 17 is ignored and 18 can act.
    if (!newest?.isBot || Number(newest.id) <= this.#idWhenOpened || this.#handledIds.has(newest.id)) return;
    // Marked before the action runs, so a change to the conversation during the action can't start
    // it a second time.
    this.#handledIds.add(newest.id);
    if (newest.deviceAction) runDeviceAction(newest, newest.deviceAction);
    else runUserAction(this.chat, newest);
  }

  /** Starts a new record from a photo of a business card. */
  doCapture(objectName: string, rows: model.CollectionOfRows | undefined): void {
    captureCard(objectName, rows);
  }

  /**
   * The assistant receives the position, while the record's display name is passed along as the
   * label. If the assistant can't be asked, the tap isn't logged either.
   */
  #sendNumber(position: number, objectName: string | undefined, row: model.Row | undefined): void {
    if (!this.chat.canAsk()) return;
    logGesture(BOT_PICK_ONE_ACTION, objectName);
    this.chat.say(String(position), row?.getPrimaryDisplayAttributeName());
  }

  #leave(): void {
    this.chat.keepScrollPosition();
    this.chat.stopReadOut();
  }

  #openHomeCard({ type, header, card, renderList }: HomeSelection): void {
    // Returns before `#leave()`, so this card neither stores the scroll position nor stops reading
    // out.
    if (type === 'aroundMe') {
      handleNavigation(NAVIGATION_ACTION_MENU, type);
      return;
    }
    this.#leave();
    // Appointments open through the menu action only if `renderList` is set. Otherwise they open
    // as a home list, like the other cards.
    const isCalendar = type === 'appointments' && renderList;
    const action = isCalendar ? NAVIGATION_ACTION_MENU : NAVIGATION_ACTION_HOME_LIST;
    handleNavigation(action, type, undefined, BOT_ITEM_ACTION, { header, homecard: card });
  }

  /**
   * Without a key, nothing happens and reading out continues. A child is opened through its
   * parent's row, and a child without `childProps` is handled like an ordinary record if it has a
   * `row`.
   */
  #openRecord({ itemKey, related, row, isChild, childProps, resourceName = '', parentRow }: RecordSelection): void {
    if (!itemKey) return;
    this.#leave();
    if (isChild && childProps) {
      const childObject: ChildObject = { ...childProps, itemKey };
      handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, resourceName, parentRow, undefined, { childObject });
    } else if (row) {
      bot.noteOpenedRecord(row);
      handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, related?.name, row, Constants.BOT_VIEW_SUMMARY);
    }
  }
}
