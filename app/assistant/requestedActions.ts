import { bot, device, log, model } from 'vkcore';
import type { DeviceActionKind } from '../device/deviceAddress.ts';
import type { BotMessageItem, BotOption } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { openDeviceAction } from '../recordActions/openDeviceAction.ts';
import { askForCard } from '../recordActions/scanCard.ts';
import type { ChildObject } from '../shell/navigationParameters.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { isRowUpdatable } from '../templates/contextualActions.ts';
import { type AssistantHandover, assistantForm } from '../templates/suggestions/assistantHandover.ts';
import {
  NAVIGATION_ACTION_BOT_CREATE,
  NAVIGATION_ACTION_CHILD_DRILLDOWN,
  NAVIGATION_ACTION_EDIT,
} from '../vocabulary/constants.ts';
import { Constants } from '../vocabulary/index.ts';
import { findTarget } from './deviceTarget.ts';
import { getTranslatedText } from './texts.ts';

// Actions on the phone and in the app that the assistant requests.

/** Functions of the chat's screen that the actions need. */
export interface Chat {
  readonly stateId: string;
  /** Whether the assistant can be reached. If it can't, tells the user why. */
  canAsk(): boolean;
  /** Sends the text that belongs to a tapped button or card. */
  say(text: string, displayLabel?: string): void;
  /** Shows a message of the app itself below the conversation. */
  addEntry(entry: BotMessageItem): void;
  stopReadOut(): void;
  keepScrollPosition(): void;
}

const { BOT_CALL_ACTION, BOT_EMAIL_ACTION, BOT_SMS_ACTION } = model.UserActionType;

const contactActions: Readonly<Partial<Record<string, readonly [DeviceActionKind, model.UserActionType]>>> = {
  [Constants.BOT_ACTION_CALL]: ['phone', BOT_CALL_ACTION],
  [Constants.BOT_ACTION_EMAIL]: ['email', BOT_EMAIL_ACTION],
  [Constants.BOT_ACTION_SMS]: ['text', BOT_SMS_ACTION],
};

function leave({ stopReadOut, keepScrollPosition }: Chat): void {
  keepScrollPosition();
  stopReadOut();
}

/** Starts a new record from a photo of a business card. */
export const captureCard = (resource: string, rows: model.CollectionOfRows | undefined): void =>
  askForCard(resource, () => assistantForm.put({ resource, type: 'create', ...(rows && { rows }) }));

/**
 * Starts a call or a message, or scans a business card. Does nothing if the record has no number or address, or the
 * person doesn't want to be contacted: the answer in the chat already says so.
 */
export function runDeviceAction({ rows, resourceName = '' }: bot.BotMessage, deviceAction: bot.BotDeviceAction): void {
  const { action } = deviceAction;
  const contactAction = contactActions[action];
  const row = rows?.rows[0];
  if (action === Constants.BOT_ACTION_SCAN) {
    logGesture(Constants.BOT_SCAN_ACTION, Constants.ROUTER_STATE_BOT);
    captureCard(resourceName || 'contacts', rows);
  } else if (!contactAction) {
    log.VKCoreLogger.getLogger().error('No matched device actions');
  } else {
    const [kind, gesture] = contactAction;
    const target = deviceAction.address ?? (row && findTarget(row, deviceAction).address);
    if (!target) return;
    logGesture(gesture, Constants.ROUTER_STATE_BOT);
    const { text, subject } = deviceAction;
    const details = Object.entries({ subject, body: text }).flatMap(([name, value]) =>
      value ? `${name}=${encodeURIComponent(value)}` : [],
    );
    // Links on iOS already contain a query.
    const separator = kind === 'text' && device.isIOS() ? '&' : '?';
    void openDeviceAction(kind, target, details.length > 0 ? separator + details.join('&') : undefined);
  }
}

const createChildObject = (name: string, properties: Partial<ChildObject>): ChildObject => ({
  name,
  isChild: true,
  props: { childName: name },
  ...properties,
});

function createChild(chat: Chat, resource: string, child: string, row: model.Row, handover: AssistantHandover): void {
  if (!isRowUpdatable(row)) {
    logGesture(Constants.BOT_CREATE_CHILD_NO_PERMISSION, child);
    const payload = ['VK_ERROR_ACCESS_DENIED', 'VK_ERROR_SEE_ADMIN'].map((key) => getTranslatedText(key)).join(' ');
    chat.addEntry({ type: 'error', data: { payload, isBot: true } });
    return;
  }
  logGesture(Constants.BOT_CREATE_CHILD, child);
  assistantForm.put(handover);
  leave(chat);
  const childObject = createChildObject(child, { type: 'create' });
  handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, resource, row, undefined, { childObject });
}

/** Opens the form that an answer requests, if there is one. */
export function runUserAction(chat: Chat, { userAction, rows }: bot.BotMessage): void {
  const row = rows?.rows[0];
  if (userAction instanceof bot.CreateUserAction && userAction.resource && !userAction.uploadAttachment) {
    const { resource, child, isPrepared, reportValues } = userAction;
    if (row && reportValues) {
      assistantForm.put({ resource, type: 'create', rows, changes: reportValues });
      leave(chat);
      handleNavigation(Constants.NAVIGATION_ACTION_CREATE, resource, row);
      return;
    }
    if (child && isPrepared) {
      openPreparedForm(chat, { resourceName: resource, rows, child });
      return;
    }
    const handover: AssistantHandover = {
      resource,
      type: 'create',
      ...(child && { child }),
      ...(rows && { rows }),
      ...(isPrepared && { isPrepared }),
    };
    if (child) {
      if (row) createChild(chat, resource, child, row, handover);
      return;
    }
    assistantForm.put(handover);
    leave(chat);
    if (row) {
      const parameters = { botActionType: NAVIGATION_ACTION_BOT_CREATE };
      handleNavigation(NAVIGATION_ACTION_EDIT, resource, row, undefined, parameters);
    } else handleNavigation(Constants.NAVIGATION_ACTION_CREATE, resource);
  } else if (userAction instanceof bot.EditUserAction && userAction.resource) {
    const { resource, changes, addedItems } = userAction;
    const key = row?.getPrimaryKeyValue();
    if (!key || !rows) return;
    assistantForm.put({ resource, rows, type: 'edit', ...(changes && { changes }), ...(addedItems && { addedItems }) });
    leave(chat);
    handleNavigation(Constants.NAVIGATION_ACTION_PRIMARY_KEY_EDIT, resource, row, undefined, { key });
  }
}

/** Opens a form with the answers that the user has given so far. */
export function openPreparedForm(
  chat: Chat,
  { type, resourceName: resource = '', rows, child }: Pick<BotOption, 'type' | 'resourceName' | 'rows' | 'child'>,
  notice = '',
): void {
  const row = rows?.rows[0];
  if (!row || !rows) return;
  const details = { ...(type && { formType: type }), ...(child && { child }), ...(notice && { notice }) };
  assistantForm.put({ resource, rows, type: 'create', ...details });
  leave(chat);
  const botActionType = NAVIGATION_ACTION_BOT_CREATE;
  if (!child) {
    handleNavigation(NAVIGATION_ACTION_EDIT, resource, row, undefined, { botActionType });
    return;
  }
  // The new item is always the last one of its collection.
  const name = model.Row.getChildPrimaryKeyName(child, row.getDefinition().typeDefinition) ?? '';
  const value = row.getChildRow(child, row.getChildRowCount(child) - 1)?.[name];
  const childObject = createChildObject(child, { type: 'edit', botActionType, itemKey: { name, value } });
  handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, resource, row, undefined, { childObject });
}
