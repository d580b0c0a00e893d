import type { model } from 'vkcore';
import { showConfirm } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/outbound.ts';
import type { KeyOf } from '../i18n/translate.ts';
import type { OutboundAction } from '../shell/navigationParameters.ts';
import { getUserProfileOption } from '../userAccess/userSettings.ts';
import { Constants } from '../vocabulary/index.ts';
import { handleNavigation } from './actionHandler.ts';
import { getLogCallParams, getLogCallParamsOfChild } from './contactParams.ts';
import { outboundContact } from './outboundAction.ts';
import { findChildItem } from './recordFacts.ts';
import { getCurrentRow } from './rowStack.ts';

const questions: Readonly<Record<string, KeyOf<typeof say>>> = {
  [Constants.ACTION_CALL]: 'outbound.LOG_CALL',
  [Constants.ACTION_TEXT]: 'outbound.LOG_TEXT',
  [Constants.ACTION_EMAIL]: 'outbound.LOG_EMAIL',
};

/** Lets users log a call, an email or a text message when they return to the app, if their company has enabled that. */
export function handleOutBound(action: OutboundAction): void {
  const contact = outboundContact.take();
  const row = action.row ?? getCurrentRow();
  const question = questions[action.actionType ?? ''];
  const mode = getUserProfileOption(Constants.SERVER_LOG_CALLS_PROFILE_OPTION)?.toUpperCase();
  if (!row || !question) return;
  if (mode === Constants.LOG_CALLS_AUTOMATIC) openLog(row, contact, action);
  if (mode !== Constants.LOG_CALLS_CONFIRM) return;
  showConfirm({
    title: say(question),
    items: [
      { id: 'yes', label: say('outbound.LOG') },
      { id: 'no', label: say('outbound.SKIP') },
    ],
    callback: (choice) => {
      if (choice?.id === 'yes') openLog(row, contact, action);
    },
  });
}

function openLog(
  row: model.Row,
  contact: model.Row | undefined,
  { actionType, childObject: child }: OutboundAction,
): void {
  const params = child
    ? getLogCallParamsOfChild(findChildItem(row, child), child.name, actionType)
    : getLogCallParams(contact ?? row, actionType);
  const contextParams = { action: 'logACall', params, logOutbound: true };
  handleNavigation(Constants.NAVIGATION_ACTION_CREATE, 'tasks', row, undefined, { contextParams });
}
