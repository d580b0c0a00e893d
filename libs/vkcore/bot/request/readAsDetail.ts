import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf, valuesOf } from '../language/entities.ts';
import { isDay } from './continueList.ts';
import { canChangeSelected } from './findInChat.ts';
import { getSelectedRow } from './references.ts';
import { dateOf } from './sameDay.ts';

/**
 * Right after the user has saved a new record, "phone 021 123 456" doesn't start a call, but adds the number, and
 * "closing on Monday", "high priority" and "for Gerard Hanley" don't search for others. Nor does "for Monday" if the
 * record has no date yet.
 */
export async function readAsDetail(request: BotQueryRequest): Promise<void> {
  const { requestedFields, deviceAction, resource, values, utterance } = request;
  const isFilter = request.intentType === 'FILTER_SALES_RECORDS';
  const isOwner = isFilter && !resource && request.parentRecordName !== undefined;
  const saved = getSelectedRow();
  const isDate =
    (isFilter &&
      resource === saved?._getResourceName() &&
      valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY).length > 0) ||
    (dateOf(saved) === undefined && isDay({ request }));
  const isValue =
    request.intentType === 'REPLY' && valuesOf(values, BotEntity.LIST_VALUE_ENTITY, BotEntity.TIME_ENTITY).length > 0;
  const changedField = deviceAction && requestedFields[0]?.id;
  const isDetail = isOwner || isDate || isValue;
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
    ...(isOwner && { parentRecordName: undefined, mentionedNames: matchesOf(values, BotEntity.VK_RECORD_NAME) }),
  };
  const change = Object.assign(request.clone(), details);
  if (await canChangeSelected(change)) Object.assign(request, change);
}
