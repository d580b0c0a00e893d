import { DatabaseError } from 'platform';
import { Constants } from '../../constants/index.ts';
import type { QueuedState } from '../../constants/queue.ts';
import { RestError } from '../../errors/restError.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Delivery } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';
import { RecordDeletedError } from '../remote/writes/presence.ts';
import { ChangeNotAppliedError } from '../remote/writes/writtenRecord.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { FailedLookupError } from '../writes/sentBefore.ts';
import { isUnanswered, wasNotFound, wasNotProcessed } from '../writes/serverWrites.ts';
import { scheduleRetry } from './retryTimer.ts';
import type { Entry } from './waitingWrites.ts';

/** So often a write may stop the others when its answers don't come. */
const maxBlockingAttempts = 5;

/** Whether the device has failed, and not the server. It may be full, and have room again soon. */
const isLocalOnly = (error: unknown) => error instanceof DatabaseError;

/**
 * Whether the server has answered again and again, and never so that the write could be done: it does not find something,
 * though the record is there, or confirms what it does not do.
 */
const hasTooManyTries = (error: unknown, tries: number) =>
  tries >= maxBlockingAttempts &&
  (wasNotFound(error) || error instanceof FailedLookupError || error instanceof ChangeNotAppliedError);

interface Outcome {
  readonly transactionStatus: QueuedState;
  readonly tryCount: number;
  readonly delivery: Delivery;
  readonly conflictPayload?: RecordValues;
  readonly canSendOthers: boolean;
}

/**
 * Keeps writes that were sent as one and did not go through, and says whether the others may be sent now. `before` is the
 * first of them as it was.
 */
export async function keepFailedWrites(
  manager: PersistenceManager,
  entries: readonly Entry[],
  before: Entry,
  error: unknown,
): Promise<boolean> {
  const { canSendOthers, ...outcome } = judge(before, error);
  const refusedStatus = (!isUnanswered(error) && error instanceof RestError && error.restResponse?.status) || null;
  await manager.keepUnsent(entries, { ...outcome, exception: toError(error).message, refusedStatus });
  if (outcome.transactionStatus !== Constants.OFFLINE_TRANSACTION_STATE_PENDING) {
    for (const entry of entries) logHeldWrite(entry, outcome.transactionStatus);
  } else if (isUnanswered(error)) {
    scheduleRetry(outcome.tryCount);
  }
  return canSendOthers;
}

/** For users who are told that a record is missing. What the request failed with has its own entry in the log. */
function logHeldWrite({ seqNo, type, objectType, primaryKey }: Entry, status: string): void {
  const write = `Write ${seqNo} ("${type}" of ${objectType} ${primaryKey})`;
  VKCoreLogger.getLogger().error(`${write} is not sent again until the user says so: ${status}`);
}

function judge(before: Entry, error: unknown): Outcome {
  const {
    OFFLINE_TRANSACTION_STATE_PENDING: pending,
    OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
    OFFLINE_TRANSACTION_STATE_FAILED: failed,
    OFFLINE_TRANSACTION_STATE_CONFLICT: conflict,
  } = Constants;
  const { tryCount } = before;
  const delivery = before.transactionStatus === inProgress ? 'possibly received' : before.delivery;
  if (wasNotProcessed(error)) return { transactionStatus: pending, tryCount, delivery, canSendOthers: false };
  if (isLocalOnly(error) || (isUnanswered(error) && !hasTooManyTries(error, before.tryCount + 1))) {
    return {
      transactionStatus: pending,
      tryCount: before.tryCount + 1,
      delivery: 'possibly received',
      canSendOthers: before.tryCount + 1 >= maxBlockingAttempts,
    };
  }
  if (error instanceof ConflictError) {
    const conflictPayload = { etag: 'server', values: error.getConflicts().getServerValues() };
    return { transactionStatus: conflict, tryCount, delivery, conflictPayload, canSendOthers: true };
  }
  // A record that doesn't exist can't have the write.
  if (error instanceof RecordDeletedError) {
    return { transactionStatus: failed, tryCount: 0, delivery: 'not sent', canSendOthers: true };
  }
  // The user reads why, and may decide to send it again anyway.
  return {
    transactionStatus: failed,
    tryCount,
    delivery: isUnanswered(error) ? 'possibly received' : delivery,
    canSendOthers: true,
  };
}
