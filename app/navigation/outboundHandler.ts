import type { model } from 'vkcore';
import { showConfirm } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/outbound.ts';
import type { KeyOf } from '../i18n/translate.ts';
import type { ContextParams, OutboundAction } from '../shell/navigationParameters.ts';
import { getUserProfileOption } from '../userAccess/userSettings.ts';
import { Constants, type NavigationAction } from '../vocabulary/index.ts';
import { handleNavigation } from './actionHandler.ts';
import { getLogCallParams, getLogCallParamsOfChild } from './contactParams.ts';
import { outboundContact } from './outboundAction.ts';
import { findChildItem, nameContact } from './recordFacts.ts';
import { getCurrentRow } from './rowStack.ts';

const questions: Readonly<Record<string, KeyOf<typeof say>>> = {
  [Constants.ACTION_CALL]: 'outbound.LOG_CALL',
  [Constants.ACTION_TEXT]: 'outbound.LOG_TEXT',
  [Constants.ACTION_EMAIL]: 'outbound.LOG_EMAIL',
};

/**
 * Lets users log a call, an email or a text message when they return to the app, if their company has enabled that.
 */
export function handleOutBound(action: OutboundAction): void {
  const contact = outboundContact.take();
  const row = action.row ?? getCurrentRow();
  const question = questions[action.actionType ?? ''];
  const mode = getUserProfileOption(Constants.SERVER_LOG_CALLS_PROFILE_OPTION)?.toUpperCase();
  if (!row || !question) return;
  if (mode === Constants.LOG_CALLS_AUTOMATIC) void openLog(row, contact, action);
  if (mode !== Constants.LOG_CALLS_CONFIRM) return;
  showConfirm({
    title: say(question),
    message: nameContact(row, action.childObject, contact),
    items: [
      { id: 'yes', label: say('outbound.LOG') },
      { id: 'no', label: say('outbound.SKIP') },
    ],
    callback: (choice) => {
      if (choice?.id === 'yes') void openLog(row, contact, action);
    },
  });
}

/** Opens the form with which this company logs calls or emails: older companies log both as tasks. */
async function openLog(
  row: model.Row,
  contact: model.Row | undefined,
  { actionType, since, childObject: child }: OutboundAction,
): Promise<void> {
  const params = child
    ? getLogCallParamsOfChild(findChildItem(row, child), child.name, actionType)
    : getLogCallParams(contact ?? row, actionType);
  const { isKnownType } = await import('./knownTypes.ts');
  const open = (navigation: NavigationAction, objectName: string, context: ContextParams) =>
    handleNavigation(navigation, objectName, row, undefined, { contextParams: { ...context, logOutbound: true } });
  if (actionType === Constants.ACTION_EMAIL && (await isKnownType('conversationMessages'))) {
    const context = { action: 'logAnEmail', childContextEmail: String(params.contactEmail ?? '') };
    open(Constants.NAVIGATION_ACTION_LOG_EMAIL_CREATE, 'conversationMessages', context);
  } else if (await isKnownType('wrapUps')) {
    const channel = actionType === Constants.ACTION_TEXT && { channel: Constants.CHANNEL_TEXT_MESSAGE };
    open(Constants.NAVIGATION_ACTION_CREATE, 'wrapUps', {
      action: 'logAnInteraction',
      params: { ...params, ...channel, ...(since && { startTime: new Date(since).toISOString() }) },
    });
  } else {
    open(Constants.NAVIGATION_ACTION_CREATE, 'tasks', { action: 'logACall', params });
  }
}
