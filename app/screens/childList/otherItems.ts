import { type model, services, util } from 'vkcore';
import { isCutOff, isValues } from '../../templates/record.ts';

const {
  CHILD_FETCH_LIMIT: pageSize,
  DATA_FETCH_SOURCE_LOCAL: local,
  DATA_FETCH_SOURCE_REMOTE: remote,
} = util.Constants;

/** Where the page after the last one begins. Items that were added or removed meanwhile don't move it. */
function findNextOffset(row: model.Row, childName: string): number {
  const collection = row.get(childName);
  const { offset, limit } = isValues(collection) ? collection : {};
  return Number(offset ?? 0) + Number(limit ?? row.getChildRowCount(childName));
}

/** Completes a child collection, as far as the server or the device has its other items. Never rejects. */
export async function fetchOtherItems(row: model.Row, childName: string): Promise<void> {
  const source = util.Utility.isOnline() ? remote : local;
  const manager = new services.DataManager();
  while (isCutOff(row.currentValues, childName)) {
    const count = row.getChildRowCount(childName);
    const offset = findNextOffset(row, childName);
    const isAdded = await manager.fetchSortedChildObects(childName, row, undefined, source, offset, pageSize);
    if (!isAdded || row.getChildRowCount(childName) === count) return;
  }
}
