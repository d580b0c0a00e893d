import { state } from 'vkcore';

/** Returns the number of records with pending changes. The queue is grouped by object type, and then by record. */
export function countPendingRecords(): number {
  const { queueStatus, ...types } = state.store.getState().ptq.state ?? {};
  return Object.values(types).reduce((sum, records) => sum + Object.keys(records ?? {}).length, 0);
}
