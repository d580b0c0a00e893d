/*
 * Reduces a queue of writes to one state per record, so that a failed or conflicting write isn't
 * hidden by others that merely wait.
 */
import { Constants } from '../../constants/index.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

/** The strongest last. */
const states: readonly string[] = [
  Constants.OFFLINE_TRANSACTION_STATE_PENDING,
  Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS,
  Constants.OFFLINE_TRANSACTION_STATE_FAILED,
  Constants.OFFLINE_TRANSACTION_STATE_CONFLICT,
];

/** By object type and primary key, the strongest state of a record's waiting writes. */
export function calculateStates(
  entries: readonly PendingTransactionQDescrip[],
): Record<string, Record<string, string>> {
  const found: Record<string, Record<string, string>> = {};
  for (const { objectType, primaryKey, transactionStatus } of entries) {
    found[objectType] ??= {};
    const ofType = found[objectType];
    // A state outside `states` has index -1 and never wins. A record with nothing else gets no
    // entry, though its type still gets an empty object.
    if (states.indexOf(transactionStatus) > states.indexOf(ofType[primaryKey] ?? '')) {
      ofType[primaryKey] = transactionStatus;
    }
  }
  return found;
}
