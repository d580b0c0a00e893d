import { Constants } from '../../constants/index.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { isUnanswered } from '../writes/serverWrites.ts';
import { combineChanges, type Entry, wasSent } from './waitingWrites.ts';

/** So often a write may stop the others when its answers don't come. */
const patience = 5;

/** The server was not asked: it wants the user to sign in again, or the device has gone offline. */
const refusals: readonly unknown[] = [
  VKCoreErrorCode.UNAUTHORIZED,
  VKCoreErrorCode.SSO_COOKIE_EXPIRED,
  VKCoreErrorCode.ONLINE_REQUEST_MADE_WHILE_OFFLINE,
];

export const isGone = (error: unknown) => error instanceof VKCoreError && error.errorCode === VKCoreErrorCode.NOT_FOUND;

interface Outcome {
  readonly transactionStatus: string;
  readonly tryCount: number;
  readonly conflictPayload?: RecordValues;
  readonly goesOn: boolean;
}

/**
 * Keeps writes that did not go through, and says whether the others may be sent now. `entries` were sent as one, and are
 * one from now on; `before` is the first of them as it was.
 */
export async function keepFailedWrites(
  manager: PersistenceManager,
  entries: readonly Entry[],
  before: Entry,
  error: unknown,
): Promise<boolean> {
  const { goesOn, ...outcome } = judge(before, error);
  const [first, ...others] = entries;
  if (!first) return goesOn;
  Object.assign(first, outcome, { exception: toError(error).message });
  if (others.length > 0) {
    first.modifiedPayload = combineChanges(entries);
    first.originalPayload = Object.assign({}, ...entries.map(({ originalPayload }) => originalPayload).reverse());
  }
  // One without changes leaves the queue.
  for (const entry of others) entry.modifiedPayload = null;
  await manager.updatePendingTransactions(entries);
  return goesOn;
}

function judge(before: Entry, error: unknown): Outcome {
  const {
    OFFLINE_TRANSACTION_STATE_PENDING: pending,
    OFFLINE_TRANSACTION_STATE_FAILED: failed,
    OFFLINE_TRANSACTION_STATE_CONFLICT: conflict,
  } = Constants;
  const tries = Math.max(before.tryCount, wasSent(before) ? 1 : 0);
  if (error instanceof VKCoreError && refusals.includes(error.errorCode)) {
    return { transactionStatus: pending, tryCount: tries, goesOn: false };
  }
  if (isUnanswered(error)) {
    return { transactionStatus: pending, tryCount: before.tryCount + 1, goesOn: before.tryCount + 1 >= patience };
  }
  if (error instanceof ConflictError) {
    const conflictPayload = { etag: 'server', values: error.getConflicts().getServerValues() };
    return { transactionStatus: conflict, tryCount: tries, conflictPayload, goesOn: true };
  }
  return { transactionStatus: failed, tryCount: tries, goesOn: true };
}
