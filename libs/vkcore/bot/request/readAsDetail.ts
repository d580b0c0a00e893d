import type { Row } from '../../model/row.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf, selectEntities, textsOf, valuesOf } from '../language/entities.ts';
import { implied, isAddition, isContinuation, isOfLastList, isWhich } from '../language/pronouns.ts';
import { isDay } from './continueList.ts';
import { canChangeSelected } from './findInChat.ts';
import { GUESTS } from './guests.ts';
import { dateOf } from './plannedDay.ts';
import { getSelectedRow } from './references.ts';

/**
 * "And one with Ronan" is another record like the saved one, and "and with Ronan" is about one more person at the same
 * meeting. Neither replaces the customer of the saved record.
 */
function addAnother(request: BotQueryRequest, saved: Row): boolean {
  const words = textsOf(request.values, BotEntity.STOPWORDS_ENTITY);
  if (!words.some(isContinuation) && !words.some(isAddition)) return false;
  if (words.some(isOfLastList)) {
    Object.assign(request, { intentType: 'CREATE_SALES_RECORDS', method: 'CREATE', pronoun: implied.one });
    return true;
  }
  const isMeeting = saved._getResourceName() === 'appointments';
  const mentionedNames = matchesOf(request.values, BotEntity.VK_RECORD_NAME);
  const guests = { method: 'UPDATE', changedField: GUESTS, newValueText: request.utterance, mentionedNames };
  if (isMeeting) Object.assign(request, guests, { intentType: 'UPDATE_SALES_RECORDS', parentRecordName: undefined });
  else request.unusableWords = [request.utterance];
  return true;
}

/**
 * Right after the user has saved a new record, "phone 021 123 456" doesn't start a call, but adds the number, and
 * "closing on Monday", "high priority" and "for Gerard Hanley" don't search for others. Nor does "for Monday" if the
 * record has no date yet.
 */
export async function readAsDetail(request: BotQueryRequest): Promise<void> {
  const { requestedFields, deviceAction, resource, values, utterance } = request;
  // "Which ones close next month" changes nothing.
  if (textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isWhich)) return;
  const isFilter = request.intentType === 'FILTER_SALES_RECORDS';
  const isOwner = isFilter && !resource && request.parentRecordName !== undefined;
  const saved = getSelectedRow();
  if (isOwner && saved && addAnother(request, saved)) return;
  const isDate =
    (isFilter &&
      resource === saved?._getResourceName() &&
      valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY).length > 0) ||
    (dateOf(saved) === undefined && isDay({ request }));
  const isValue =
    request.intentType === 'REPLY' && valuesOf(values, BotEntity.LIST_VALUE_ENTITY, BotEntity.TIME_ENTITY).length > 0;
  // "Log a call with Ciara" > "the call was yesterday"
  const isReported =
    saved?._getResourceName() === 'callReports' &&
    Boolean(request.meanings.dated) &&
    valuesOf(values, BotEntity.DATE_ENTITY).length > 0;
  const changedField = deviceAction && requestedFields[0]?.id;
  const isDetail = isOwner || isDate || isValue || isReported;
  if (!changedField && !isDetail) return;
  const newValueText = isDetail ? utterance : request.newValueText;
  const details = {
    intentType: 'UPDATE_SALES_RECORDS',
    method: 'UPDATE',
    changedField,
    newValueText,
    deviceAction: undefined,
    requestedFields: [],
    params: [],
    ...(isReported && { resource: undefined, allResources: [] }),
    ...(isOwner && { parentRecordName: undefined, mentionedNames: matchesOf(values, BotEntity.VK_RECORD_NAME) }),
  };
  // "By Friday" is a due date, too.
  const ownValues = selectEntities(values, ({ entityName }) =>
    isReported ? entityName === BotEntity.DATE_ENTITY : !isDate || entityName !== BotEntity.VK_OPERATORS,
  );
  const change = Object.assign(request.clone(), details, { values: ownValues });
  if (await canChangeSelected(change)) Object.assign(request, change);
}
