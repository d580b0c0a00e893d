import { type model, state } from 'vkcore';
import { refreshStoredList } from '../../records/list/refreshStoredList.ts';

const keysOf = ({ rows }: model.CollectionOfRows) => rows.map((row) => row.getUniqueKey()).sort();

/**
 * Refreshes the stored list of a type when the server has other records for its card than the device, because they were
 * created or completed elsewhere. Otherwise, the list would contradict the card's figures offline. Returns a function
 * that stops this.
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
        if (storedKeys.join() !== keysOf(page).join()) void refreshStoredList(resourceName);
        storedKeys = undefined;
      }
    },
  );
}
