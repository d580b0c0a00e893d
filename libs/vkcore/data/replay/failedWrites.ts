import { DatabaseError } from 'platform';
import { Constants } from '../../constants/index.ts';
import type { QueuedState } from '../../constants/queue.ts';
import { RestError } from '../../errors/restError.ts';
import { findServerText } from '../../errors/serverErrorText.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Delivery } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { combineChanges } from '../../offline/sql/joinWrites.ts';
import { isObject } from '../../runtime/isObject.ts';
import { isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { RecordDeletedError } from '../remote/writes/presence.ts';
import { ChangeNotAppliedError } from '../remote/writes/writtenRecord.ts';
import { ConflictError, DeletionConflictError, DisputedWriteError } from '../updaters/conflictError.ts';
import type { ConflictSet } from '../updaters/conflicts.ts';
import { addRowToCache } from '../writes/cachedRecords.ts';
import { findKnownKeys } from '../writes/localKeys.ts';
import { FailedLookupError } from '../writes/serverLookup.ts';
import { isUnanswered, wasNotFound, wasNotProcessed } from '../writes/serverWrites.ts';
import { forgetDeletedReferences } from './refusedReferences.ts';
import { scheduleRetry } from './retryTimer.ts';
import { type Entry, isUnsure } from './waitingWrites.ts';

/** Unanswered attempts before a write stops blocking the queue. */
const maxBlockingAttempts = 5;

/** Whether the error comes from the device instead of the server. The device may be full, and have space again soon. */
const isLocalOnly = (error: unknown) => error instanceof DatabaseError;

/**
 * Whether the server has answered too many attempts without doing the write: it doesn't find something although the
 * record exists, or confirms a change that it doesn't make.
 */
const hasTooManyAttempts = (error: unknown, attempts: number) =>
  attempts >= maxBlockingAttempts &&
  (wasNotFound(error) || error instanceof FailedLookupError || error instanceof ChangeNotAppliedError);

/** Whether the server gave no reason, so that the message is only the name of its status, such as "Bad Request". */
const hasOnlyStatus = (error: unknown) =>
  error instanceof RestError && error.message === error.restResponse?.statusText;

interface Outcome {
  readonly transactionStatus: QueuedState;
  readonly tryCount: number;
  readonly delivery: Delivery;
  conflictPayload?: RecordValues;
  readonly canSendOthers: boolean;
}

/**
 * Stores the outcome of a failed request in its writes. Returns whether other writes can be sent now. `original` is the
 * first of the writes, as it was before the attempt.
 */
export async function storeFailedWrites(
  manager: PersistenceManager,
  entries: readonly Entry[],
  original: Entry,
  error: unknown,
): Promise<boolean> {
  // If the user discards the change, the record must be up to date, also offline.
  if ((error instanceof ConflictError || error instanceof DeletionConflictError) && error.server)
    await addRowToCache(error.server).catch(() => {});
  const { canSendOthers, ...outcome } = decideOutcome(original, error);
  if (error instanceof ConflictError) outcome.conflictPayload = await toPayload(error.getConflicts(), entries, manager);
  const refusedStatus = findStatus(error) || original.refusedStatus;
  const ownText = outcome.transactionStatus === 'failed' && hasOnlyStatus(error) ? '' : toError(error).message;
  // The error's own text also contains codes.
  const exception = findServerText(error) || ownText;
  await manager.keepUnsent(entries, { ...outcome, exception, refusedStatus });
  if (outcome.transactionStatus !== 'pending') {
    for (const entry of entries) {
      logBlockedWrite(entry, outcome.transactionStatus);
      if (error instanceof RestError) void forgetDeletedReferences(entry);
    }
  } else if (isUnanswered(error)) {
    scheduleRetry(outcome.tryCount);
  }
  return canSendOthers;
}

/** Status of a write whose record another user has deleted. */
export const goneStatus = 410;

/** Returns the HTTP status that tells why the server has refused a write. */
function findStatus(error: unknown): number | undefined {
  if (error instanceof DeletionConflictError || error instanceof DisputedWriteError) return 412;
  if (error instanceof RecordDeletedError) return goneStatus;
  return !isUnanswered(error) && error instanceof RestError ? error.restResponse?.status : undefined;
}

/** Helps to find out why a user's record is missing on the server. The failed request has its own log entry. */
function logBlockedWrite({ seqNo, type, objectType, primaryKey }: Entry, status: string): void {
  const write = `Write ${seqNo} ("${type}" of ${objectType} ${primaryKey})`;
  VKCoreLogger.getLogger().error(`${write} isn't sent again until the user decides about it: ${status}`);
}

/**
 * Returns the conflicts in the format of the queue. Their items have the same keys as in the queued changes, which may
 * still be local ones.
 */
async function toPayload(
  conflicts: ConflictSet,
  entries: readonly Entry[],
  manager: PersistenceManager,
): Promise<RecordValues> {
  const keys = [...(await findKnownKeys(combineChanges(entries), entries[0]?.primaryKey, manager))];
  const toQueuedKey = (key: unknown) => keys.find(([, serverKey]) => isSameKey(serverKey, key))?.[0] ?? key;
  const values = Object.entries(conflicts.getServerValues() ?? {}).map(([name, value]) => {
    const items = conflicts.get(name)?.[1].getChildren() && [value].flat().filter(isObject);
    return [name, items?.map((item) => ({ ...item, _id: toQueuedKey(item._id) })) ?? value];
  });
  return {
    etag: 'server',
    values: Object.fromEntries(values),
    isDeletion: conflicts.findChanges().length === 0,
    deletedItems: [...conflicts.findDeletions().values()].flat().map(toQueuedKey),
    dependentNames: [...conflicts.dependentNames],
  };
}

function decideOutcome(original: Entry, error: unknown): Outcome {
  const { tryCount } = original;
  const delivery = original.transactionStatus === 'in_progress' ? 'possibly received' : original.delivery;
  // The user sees the reason, and can decide to send the write again.
  const outcome: Outcome = { transactionStatus: 'failed', tryCount, delivery, canSendOthers: true };
  if (wasNotProcessed(error)) return { ...outcome, transactionStatus: 'pending', canSendOthers: false };
  if (isLocalOnly(error) || (isUnanswered(error) && !hasTooManyAttempts(error, tryCount + 1))) {
    const canSendOthers = tryCount + 1 >= maxBlockingAttempts;
    return { transactionStatus: 'pending', tryCount: tryCount + 1, delivery: 'possibly received', canSendOthers };
  }
  if (error instanceof ConflictError) return { ...outcome, transactionStatus: 'conflict' };
  if (error instanceof DeletionConflictError) return { ...outcome, conflictPayload: { values: error.serverValues } };
  if (error instanceof DisputedWriteError) return { ...outcome, conflictPayload: { values: {} } };
  // A record that doesn't exist can't have received the write.
  if (error instanceof RecordDeletedError) return { ...outcome, tryCount: 0, delivery: 'not sent' };
  if (isUnanswered(error)) return { ...outcome, delivery: 'possibly received' };
  // The core has compared the write with the server before this attempt, so the next one doesn't have to look it up.
  // But the server may still have values of earlier attempts, which discarding the write must take back.
  const isRefused = error instanceof RestError && error.isClientError();
  return isRefused && original.type === Constants.OFFLINE_TRANSACTION_TYPE_UPDATE && isUnsure(original)
    ? { ...outcome, delivery: 'repeatable' }
    : outcome;
}
