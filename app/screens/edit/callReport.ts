import { type model, util } from 'vkcore';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import { readRecordSoon } from '../../records/readRecord.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import type { EditParameters } from '../../shell/stateParameters.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Types of records that users can write a call report about. */
const callTypes: readonly string[] = ['callsToLog', 'appointments'];

/** Returns whether a form documents a call, either as a call report or as an interaction that wraps up the call. */
export const isReportOf = (
  source: model.Row,
  { objectName, type, childObject, contextParams }: EditParameters,
): boolean =>
  type === 'create' &&
  !childObject &&
  (objectName === 'callReports' || contextParams?.source === 'appointments') &&
  callTypes.includes(source._getResourceName());

const copiedCallFields = [
  'Subject',
  'ActivityTypeCode',
  'ActivityStartDate',
  'ActivityEndDate',
  'Location',
  'AccountId',
  'AccountName',
  'PrimaryContactId',
  'PrimaryContactName',
  'OpportunityId',
  'OpportunityName',
  'LeadId',
  'LeadName',
];

const times: readonly string[] = ['ActivityStartDate', 'ActivityEndDate'];

/**
 * Returns the initial values of a call report, such as the time of the call and its main contact. If the visit was over
 * before its planned start, the report keeps its usual time, because it can't be in the future.
 */
function findReportValues(appointment: Values): Values {
  const isEarly = Date.parse(String(appointment.ActivityStartDate)) > Date.now();
  const names = copiedCallFields.filter((name) => !isEmpty(appointment[name]) && !(isEarly && times.includes(name)));
  return Object.fromEntries(names.map((name) => [name, appointment[name]]));
}

/** Fields of a participant that forms show. The first is the key of the contact or colleague. */
const participantFields = {
  ActivityContact: ['ContactId', 'ContactName', 'ContactEmail'],
  ActivityAssignee: ['AssigneeId', 'AssigneeName', 'PrimaryEmail'],
} as const;

const objectives = 'ActivityObjectives';

/**
 * Adds the completed objectives and the participants of an appointment to its report, except for colleagues who have
 * declined, and for the main contact and the user, whom the server adds to each new activity.
 */
async function copyItems(visit: ScreenVisit, report: model.Row, appointment: model.Row): Promise<void> {
  const resource = appointment._getResourceName();
  const request = getRouteDefForDetailRow(resource, appointment.currentValues, 'detail');
  // Lists don't include these items.
  const isComplete = appointment.getDefinition().getViewType() !== 'list';
  const source = isComplete ? appointment : await readRecordSoon(visit, request, 'complete', `${visit.stateId}-source`);
  const added = [appointment.get('PrimaryContactId'), getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID)];
  for (const [child, fields] of Object.entries(participantFields)) {
    for (const item of itemsOf(source?.currentValues, child)) {
      if (item.ResponseCode === 'REJECT' || added.some((key) => util.isSameKey(key, item[fields[0]]))) continue;
      const values = Object.fromEntries(fields.map((name) => [name, item[name]]));
      report.insertChildRow(child, { ...report.createNewChildRow(child), ...values });
    }
  }
  for (const { CompletedFlag, ObjectiveCode, ObjectiveFreefmtText } of itemsOf(source?.currentValues, objectives)) {
    const values = { CompletedFlag, ObjectiveCode, ObjectiveFreefmtText };
    if (CompletedFlag) report.insertChildRow(objectives, { ...report.createNewChildRow(objectives), ...values });
  }
}

/** Copies to a new call report what the user doesn't have to enter again, from the appointment that it's about. */
export async function copyCall(visit: ScreenVisit, report: model.Row, appointment: model.Row): Promise<void> {
  Object.assign(report.currentValues, findReportValues(appointment.currentValues));
  await copyItems(visit, report, appointment);
}
