/*
 * Changes a record in response to an action, without opening a form. Status changes and call
 * reports pass fixed values to `changeValues`, which saves them in the record that the action is
 * for; `runServerMethod` calls a method of the server instead. The exported functions return
 * undefined immediately, while the work continues.
 */
import { actions, state } from 'vkcore';
import { showAlert, showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';
import { FormattingService } from '../shell/formatting/formattingService.ts';
import { isCallPending } from '../templates/pendingCalls.ts';
import type { Values } from '../templates/record.ts';
import { getUserInfo } from '../userAccess/userSettings.ts';
import { Constants } from '../vocabulary/index.ts';
import { type ActionRequest, getTargetRecord } from './actionRequest.ts';
import { saveValues } from './saveChange.ts';

// Actions that change a record without a form.

function changeValues(request: ActionRequest, values: Values): Promise<boolean> {
  // For a related record, the name and row are those of that record, but the result is still
  // stored under the screen's `stateId`.
  const { stateId: key, storeType: type = 'detail', relatedObject } = request;
  const { objectName, row } = getTargetRecord(request);
  const saveOptions = { objectName, autoRefresh: true, type, ...(relatedObject && { isRelated: true }) };
  return saveValues({ key, request: saveOptions }, row, values);
}

export function qualifyLead(request: ActionRequest): undefined {
  void changeValues(request, { StatusCode: 'QUALIFIED', QualifiedDate: new Date().toISOString() });
}

export function unqualifyLead(request: ActionRequest): undefined {
  void changeValues(request, { StatusCode: 'UNQUALIFIED', QualifiedDate: null });
}

export function submitCallReport(request: ActionRequest): undefined {
  // The saved date and the message use this one moment, however long the save takes.
  const now = new Date().toISOString();
  const values = {
    SubmittedBy: getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID),
    SubmittedDate: now,
    UpdateFlag: false,
  };
  const submissionTime = FormattingService.getInstance().formatFullDateTime(now);
  const message = say('actions.submitDetails', getUserInfo(Constants.USER_SETTINGS_KEY_PARTYNAME), submissionTime);
  void changeValues(request, values).then((isSaved) => {
    if (isSaved) showAlert({ title: say('actions.callReportSubmitted'), message });
  });
}

export function runServerMethod(request: ActionRequest): undefined {
  const { action, stateId } = request;
  const { objectName, row } = getTargetRecord(request);
  // The name is the method to call, so without it there is nothing to do.
  if (!action.name) return;
  // A menu that was opened before the first call still offers the method.
  if (isCallPending(row, action.name)) {
    showMessage({ message: say('actions.alreadyPending'), type: 'MESSAGE_TYPE_INFO' });
    return;
  }
  // Leads use "leadId" instead of the primary key's name: lead 7 sends `[{ leadId: 7 }]`.
  const keyName = objectName === 'leads' ? 'leadId' : row.getDefinition().typeDefinition.primaryKey;
  const methodCall = {
    objectName,
    autoRefresh: true,
    method: action.name,
    params: [{ [keyName]: row.getPrimaryKeyValue() }],
  };
  void state.store.dispatch(actions.invokeCustomMethod(stateId, methodCall, row));
}
