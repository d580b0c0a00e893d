import { state } from 'vkcore';

/** How many records have changes that the server does not have yet. The queue is told by type, and then by record. */
export function countUnsentRecords(): number {
  const { queueStatus, ...types } = state.store.getState().ptq.state ?? {};
  return Object.values(types).reduce((sum, records) => sum + Object.keys(records ?? {}).length, 0);
}
