import { Constants } from '../../constants/index.ts';
import { type ChangeTree, removeMatchingAttributesFromChanges } from '../../util/changes.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

/**
 * Lets new changes of a record join the first of its waiting writes that the server rejected, which is then tried again.
 * Gives the entries that this changed: none when no write had failed.
 */
export function reviveWrite(
  waiting: readonly PendingTransactionQDescrip[],
  changes: ChangeTree,
  combine: (earlier: ChangeTree, later: ChangeTree) => ChangeTree,
): readonly PendingTransactionQDescrip[] {
  const changed: PendingTransactionQDescrip[] = [];
  for (const entry of waiting) {
    const earlier = entry.getChanges();
    // Deletes and calls have none.
    if (!earlier) continue;
    if (changed.length > 0) {
      // It is sent later, and must not bring older values back.
      removeMatchingAttributesFromChanges(earlier, changes);
    } else {
      if (entry.transactionStatus !== Constants.OFFLINE_TRANSACTION_STATE_FAILED) continue;
      entry.transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_PENDING;
      entry.exception = '';
      entry.modifiedPayload = combine(earlier, changes);
    }
    entry.tryCount = 0;
    changed.push(entry);
  }
  return changed;
}
