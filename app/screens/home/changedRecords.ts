import { type model, state } from 'vkcore';
import { refreshStoredList } from '../../records/list/refreshStoredList.ts';
import { refreshStoredDays } from '../calendar/calendarRange.ts';

const keysOf = ({ rows }: model.CollectionOfRows) => rows.map((row) => row.getUniqueKey()).sort();

/**
 * Refreshes the stored list of a type, or the stored calendar, when the server has other records for its card than the
 * device, because they were created or completed elsewhere. Otherwise, the list would contradict the card offline.
 * Returns a function that stops this.
 */
export function followChangedRecords(resourceName: string): () => void {
  let storedKeys: readonly string[] | undefined;
  return state.follow(
    ({ home }) => home[resourceName],
    (answer) => {
      const page = answer?.data?.rows;
      if (!page) return;
      if (answer.stage === 'device') {
        storedKeys = page.isCachedAnswer ? keysOf(page) : undefined;
      } else if (answer.stage === 'final' && answer.isFromServer && storedKeys) {
        const refresh = resourceName === 'appointments' ? refreshStoredDays : refreshStoredList;
        if (storedKeys.join() !== keysOf(page).join()) void refresh(resourceName);
        storedKeys = undefined;
      }
    },
  );
}
