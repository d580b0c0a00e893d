import { isServerSilent } from '../../connection/silentServer.ts';
import { Constants } from '../../constants/index.ts';
import { RestError } from '../../errors/restError.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { ForegroundWrites, mustPrecede } from '../../offline/foregroundWrites.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { wait } from '../../runtime/wait.ts';
import { type ChangeTree, convertItemChanges, findLocalKeys } from '../../util/changes.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { getItemKeys, insertServerKeys, storeItemKeys } from './localKeys.ts';
import { RunningWrites } from './runningWrites.ts';
import { isUnanswered, wasNotProcessed } from './serverWrites.ts';

type Entry = PendingTransactionQDescrip;

/** Resolves when the user has waited long enough for the answer to a write, or nobody waits for it any more. */
export const untilWriteTimeout = new Hook((done: AbortSignal) => wait(15_000, done));

/** Result of a write that stays in the queue, and is sent later. */
export const leftInQueue = Symbol('waits');

interface SentWrite {
  /** Entries of the write in the queue. Empty if the company doesn't allow offline writes. */
  readonly entries: readonly Entry[];
  /** Sends the write, and returns the record of each entry. */
  send(signal?: AbortSignal): Promise<readonly Row[]>;
  /** Stores the outcome, and removes the entries from the queue. */
  storeOutcome(rows: readonly Row[]): Promise<unknown>;
}

/**
 * Queues a write before sending it, so that it can't be lost. The queue doesn't send it until `sendQueued` has
 * finished. Returns no entry if the device can't store the write, which is then sent anyway.
 */
export async function enqueue(entry: Entry, store: (entry: Entry) => Promise<unknown>): Promise<readonly Entry[]> {
  const foregroundWrites = ForegroundWrites.current;
  entry.transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS;
  foregroundWrites.add(entry);
  try {
    await store(entry);
    if (entry.seqNo > 0) return [entry];
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to queue a write before sending it: ', error);
  }
  foregroundWrites.release(entry);
  return [];
}

/**
 * Removes writes from the queue as if they had never been made. If a full device can't remove them, the queue sends
 * them.
 */
export async function dequeue(entries: readonly Entry[]): Promise<readonly Entry[]> {
  await orElse('Failed to remove writes from the queue: ', undefined, async () =>
    (await PersistenceManager.getInstance()).deleteItemsFromPendingTransactionQ(entries),
  );
  for (const entry of entries) ForegroundWrites.current.release(entry);
  return [];
}

/**
 * Lets the queue send writes that were stored before sending. `error` is the reason why they weren't sent immediately.
 * Never fails: if the reason can't be stored, the queue treats the writes as sent, and looks them up on the server.
 */
export async function releaseToQueue(entries: readonly Entry[], error?: unknown): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  const outcome = {
    transactionStatus: Constants.OFFLINE_TRANSACTION_STATE_PENDING,
    ...(isUnanswered(error) && ({ tryCount: 1, delivery: 'possibly received' } as const)),
    // Users read this text while the write is pending. Conflicts are left out because the queue reports them, and
    // required sign-ins because users see them anyway.
    exception:
      error === undefined || error instanceof ConflictError || isSignInOrOfflineError(error)
        ? ''
        : toError(error).message,
  };
  for (const entry of entries) {
    await orElse('Failed to store the outcome of a queued write: ', undefined, () =>
      // Keeps the delivery state if the outcome has none: an earlier run of the app may already have sent the write.
      manager.keepUnsent([entry], { tryCount: entry.tryCount, delivery: entry.delivery, ...outcome }),
    );
    ForegroundWrites.current.release(entry);
  }
  QueueAnnouncer.getInstance().announce();
}

/**
 * Keeps a write in the queue that the server has confirmed, but whose record couldn't be read afterwards. Until the
 * queue has read the record, lists may still have the old values.
 */
export async function keepConfirmed(entries: readonly Entry[], saved: Row, changes: ChangeTree): Promise<void> {
  await storeItemKeys(saved);
  // With the server's keys, new items aren't shown twice.
  const keys = new Map(Object.entries(saved.localToRemoteKeyMap).map(([localKey, key]) => [localKey, String(key)]));
  const { typeDefinition } = saved.getDefinition();
  const keyed = insertServerKeys(changes, typeDefinition, saved.getPrimaryKeyValue(), keys);
  const newKeys = new Set(keys.values());
  // The device doesn't have the new items yet.
  const modifiedPayload = convertItemChanges(keyed.changes, (item) =>
    item.type === 'updated' && newKeys.has(String(item.primaryKey)) ? { ...item, type: 'created' } : item,
  );
  const transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_PENDING;
  const outcome = { transactionStatus, tryCount: 0, delivery: 'confirmed', exception: '', modifiedPayload } as const;
  await (await PersistenceManager.getInstance()).keepUnsent(entries, outcome);
}

/**
 * Removes writes of one record from the queue after the server has accepted them, and stores the server's version.
 * `cached` is the record as the device has stored it.
 */
export function storeSaved(
  manager: PersistenceManager,
  saved: Row,
  entries: readonly Entry[],
  cached?: ObjectDescrip,
): Promise<void> {
  const record = Object.assign(new ObjectDescrip(), cached, {
    objectId: entries[0]?.objId,
    objectType: entries[0]?.objectType,
    primaryKey: String(saved.getPrimaryKeyValue()),
    payload: saved.currentValues,
    savedValues: saved.savedValues,
    etag: saved.getEtag(),
    hasCanonical: 'y',
    isOnlyListed: false,
  });
  return manager.finishSave(record, entries, getItemKeys(saved), saved.getDefinition().typeDefinition);
}

/**
 * Whether the user must sign in again, or the device is offline. Also true if only a request after the write failed for
 * this reason.
 */
const isSignInOrOfflineError = (error: unknown) =>
  wasNotProcessed(error) || (error instanceof VKCoreError && wasNotProcessed(error.child));

/** Sends a write that is already in the queue. An answer removes it from there. Without an answer, it stays pending. */
export async function sendQueued({
  entries,
  send,
  storeOutcome,
}: SentWrite): Promise<readonly Row[] | typeof leftInQueue> {
  if (entries.length === 0) {
    const answer = await send();
    await storeOutcome(answer);
    return answer;
  }
  // The queue also tries immediately, while the user continues.
  if (isServerSilent()) {
    await releaseToQueue(entries, new Error('The server does not answer'));
    return leftInQueue;
  }
  const runtime = Runtime.current;
  const foregroundWrites = ForegroundWrites.current;
  try {
    const hasWaited = await foregroundWrites.waitForEarlierWrites(entries);
    // The earlier write may have created items that this one also contains. Only the queue replaces their local keys.
    const mustRenewKeys = hasWaited && entries.some((entry) => findLocalKeys(entry.getChanges() ?? {}).length > 0);
    if (mustRenewKeys || (await mustWaitForQueue(entries))) {
      await releaseToQueue(entries);
      return leftInQueue;
    }
    runtime.ended.throwIfAborted();
    const answer = await withTimeout(untilWriteTimeout.current, (timeout) =>
      RunningWrites.current.send(entries, timeout, send),
    );
    await storeOutcome(answer).catch((error: unknown) =>
      // The queue will look up the write, and find that the server has it.
      VKCoreLogger.getLogger().error('Failed to store the outcome of a write on the device: ', error),
    );
    return answer;
  } catch (error) {
    // The next run of the app continues with the write.
    if (runtime.ended.aborted) throw error;
    if (!canRetryLater(error)) {
      await dequeue(entries);
      throw error;
    }
    await releaseToQueue(entries, error);
    return leftInQueue;
  } finally {
    for (const entry of entries) foregroundWrites.release(entry);
  }
}

/**
 * Whether an earlier write of the same records is pending, because its answer was lost after `usesQueue` was called.
 * These writes must not overtake it.
 */
async function mustWaitForQueue(entries: readonly Entry[]): Promise<boolean> {
  const queue = await (await PersistenceManager.getInstance()).getPendingTransactionQ();
  return queue.some((other) => other.delivery !== 'confirmed' && entries.some((entry) => mustPrecede(other, entry)));
}

/**
 * Whether a failed write can stay in the queue: the device went offline, no answer came, the user must sign in again,
 * or another user has changed the same values, which the queue asks about. All other errors are reported immediately.
 */
const canRetryLater = (error: unknown) =>
  isUnanswered(error) ||
  error instanceof ConflictError ||
  wasNotProcessed(error) ||
  (error instanceof VKCoreError && error.errorCode === VKCoreErrorCode.NETWORK_UNAVAILABLE);

/**
 * Gives up on a write if `untilTooLate` resolves before the answer has come, so that it counts as unanswered. Aborts
 * the signal that `send` has received.
 */
export async function withTimeout<Answer>(
  untilTooLate: (done: AbortSignal) => Promise<void>,
  send: (signal: AbortSignal) => Promise<Answer>,
): Promise<Answer> {
  const [timeout, done] = [new AbortController(), new AbortController()];
  const timedOut = untilTooLate(AbortSignal.any([Runtime.current.ended, done.signal])).then(() => {
    timeout.abort(new DOMException('The server didn’t respond in time.', 'TimeoutError'));
    throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'The server didn’t respond in time.');
  });
  try {
    return await Promise.race([send(timeout.signal), timedOut]);
  } finally {
    timedOut.catch(() => {});
    done.abort();
  }
}
