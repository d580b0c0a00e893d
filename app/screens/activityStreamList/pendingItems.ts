import { type model, type state, util } from 'vkcore';

const streamedTypes: readonly string[] = [
  ...['activities', 'appointments', 'tasks', 'callReports'],
  ...['interactions', 'wrapUps', 'conversationMessages'],
];

/** Whether there are pending activities of a record. Only the server adds them to the record's stream. */
export function hasPendingItems(record: model.Row, writes: state.State['ptq']['transactions']): boolean {
  const key = record.getPrimaryKeyValue();
  const refersToRecord = (row: model.Row | null | undefined) =>
    Object.values(row?.currentValues ?? {}).some((value) => util.isSameKey(value, key));
  return (writes?.data ?? []).some(({ objectType, row }) => streamedTypes.includes(objectType) && refersToRecord(row));
}
