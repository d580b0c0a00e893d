/*
 * Finds the handler for a chosen action in a table and runs it. handleAction first logs the
 * gesture, sets up the reporting of failed writes and checks that a chosen child item still
 * exists. It then merges its arguments into a single request, the only thing a handler receives,
 * and returns the handler's result without waiting for writes. The re-exports let callers import
 * related functions from here as well.
 */
import type { model } from 'vkcore';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { findChildItems } from '../navigation/recordFacts.ts';
import { reportWriteFailures } from '../records/saving/writeFailures.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants, type UserActionId } from '../vocabulary/index.ts';
import type { ActionParameters, ActionRequest, ActionResult, ChosenAction } from './actionRequest.ts';
import { qualifyLead, runServerMethod, submitCallReport, unqualifyLead } from './changeRecord.ts';
import { markOwner, markPrimary } from './markItem.ts';
import { reportMissingRecord } from './missingRecord.ts';
import * as open from './openEditor.ts';
import { call, callOrText, email, emailInvitees } from './reachContact.ts';
import { remove } from './remove.ts';
import { shareRecord } from './shareLinks.ts';
import { respond } from './toggles.ts';

export type { ActionParameters, ActionResult, ChosenAction, RelatedRecord } from './actionRequest.ts';
export { openDeviceAction } from './openDeviceAction.ts';
export {
  handleRecommendationOverlayContactCardActions,
  onActionRecommendation,
  onActionSuggestion,
  setRecommendationFeedbackResponseCode,
  setSuggestionRecipientResponseCode,
} from './suggestions.ts';
export { getPrimaryFieldMapping, handleApptInvite, toggleFavorite, toggleObjective, toggleTask } from './toggles.ts';

/**
 * Maps the value of an action to its handler. Values may share one, as the three kinds of deletion
 * do; the handler can tell them apart by the action in its request. A value without an entry does
 * nothing.
 */
const handlers: Readonly<Record<string, (request: ActionRequest) => ActionResult>> = {
  [Constants.ACTION_CREATE]: open.create,
  [Constants.ACTION_EDIT]: open.edit,
  [Constants.ACTION_EDIT_APPT_SERIES]: open.edit,
  [Constants.ACTION_EDIT_APPT_SERIES_ONLY]: open.edit,
  [Constants.ACTION_SUMMARY]: open.openChild,
  // void drops what the navigation returns, so the result is undefined.
  [Constants.ACTION_BACK]: () => void handleNavigation(Constants.NAVIGATION_ACTION_BACK),
  [Constants.ACTION_LOG_A_CALL]: open.logCall,
  [Constants.ACTION_LOG_AN_INTERACTION]: open.logInteraction,
  [Constants.ACTION_LOG_AN_EMAIL]: open.logEmail,
  [Constants.ACTION_LOG_OUTBOUND]: open.logOutbound,
  [Constants.ACTION_NOTIFY_RUNNING_LATE]: open.notifyRunningLate,
  [Constants.ACTION_RETIRE_LEAD]: open.openLeadReasonForm,
  [Constants.ACTION_ACCEPT_APPT]: respond,
  [Constants.ACTION_TENTATIVELY_ACCEPT_APPT]: respond,
  [Constants.ACTION_REJECT_APPT]: respond,
  [Constants.ACTION_DELETE]: remove,
  [Constants.ACTION_DELETE_APPT_SERIES]: remove,
  [Constants.ACTION_DELETE_APPT_SERIES_ONLY]: remove,
  [Constants.ACTION_MARK_PRIMARY]: markPrimary,
  [Constants.ACTION_MARK_OWNER]: markOwner,
  [Constants.ACTION_SUBMIT_CR]: submitCallReport,
  [Constants.ACTION_QUALIFY_LEAD]: qualifyLead,
  [Constants.ACTION_UNQUALIFY_LEAD]: unqualifyLead,
  // Custom actions share one value and differ by name. Rejecting a lead needs a reason from the
  // user first, so it opens the same form as retiring one.
  [Constants.ACTION_CUSTOM]: (request) =>
    request.action.name === 'rejectLead' ? open.openLeadReasonForm(request) : runServerMethod(request),
  [Constants.ACTION_SHARE]: (request) => void shareRecord(request),
  [Constants.ACTION_CALL]: call,
  [Constants.ACTION_MOBILE]: callOrText,
  [Constants.ACTION_EMAIL]: email,
  [Constants.ACTION_EMAIL_ALL_INVITEES]: emailInvitees,
};

/**
 * Performs the action that the user has chosen for a record. Doesn't wait for writes: the store reports their results
 * under the state ID, followed by "-commit" if a child item was changed. Users are informed about writes that fail.
 */
export function handleAction(
  action: ChosenAction,
  objectName: string,
  row: model.Row,
  userActionId: UserActionId | model.UserActionType | undefined,
  parameters: ActionParameters,
): ActionResult {
  // The name of a chosen sub-action, if there is one, is logged instead of the action's own.
  if (userActionId) logGesture(userActionId, objectName, { ACTION: parameters.childActionName ?? action.name });
  reportWriteFailures(parameters.stateId, objectName);
  const { childObject } = parameters;
  // The item may have gone since it was displayed. Stopping here keeps handlers from working with
  // index -1. A child object without a key isn't looked up.
  if (childObject?.itemKey && findChildItems(row, childObject).index < 0) {
    reportMissingRecord();
    return undefined;
  }
  // The parameters are spread first, so they can't replace the action, type or row.
  return handlers[action.value ?? '']?.({ ...parameters, action, objectName, row });
}
