import { isServerSilent } from '../../connection/silentServer.ts';
import { Constants } from '../../constants/index.ts';
import { RestError } from '../../errors/restError.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { ForegroundWrites } from '../../offline/foregroundWrites.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { wait } from '../../runtime/wait.ts';
import { type ChangeTree, type ItemChange, isChildChange } from '../../util/changes.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { putInKeys, rememberItemKeys } from './localKeys.ts';
import { RunningWrites } from './runningWrites.ts';
import { isUnanswered, wasNotProcessed } from './serverWrites.ts';

type Entry = PendingTransactionQDescrip;

/** Resolves when the user has waited long enough for the answer to a write, or nobody waits for it any more. */
export const untilWriteTimeout = new Hook((done: AbortSignal) => wait(15_000, done));

/** What a write ends with that will be sent later. */
export const leftInQueue = Symbol('waits');

export interface SentWrite {
  /** Entries of the write in the queue. Empty if the company doesn't allow offline writes. */
  readonly entries: readonly Entry[];
  /** Sends the write, and returns the record of each entry. */
  send(signal?: AbortSignal): Promise<readonly Row[]>;
  /** Stores the outcome, and removes the entries from the queue. */
  keep(rows: readonly Row[]): Promise<unknown>;
}

/**
 * Lays a write into the queue before it is sent, so that nothing can lose it. The queue leaves it alone until `sendQueued` is
 * done with it. Returns no entry when the device can't keep it: it is then sent all the same.
 */
export async function enqueue(entry: Entry, store: (entry: Entry) => Promise<unknown>): Promise<readonly Entry[]> {
  const attended = ForegroundWrites.current;
  entry.transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS;
  attended.add(entry);
  try {
    await store(entry);
    if (entry.seqNo > 0) return [entry];
  } catch (error) {
    VKCoreLogger.getLogger().error('A write could not be laid on the device before it was sent: ', error);
  }
  attended.release(entry);
  return [];
}

/** Takes writes out of the queue as if they had never been made. Those that a full device can't remove go out with it. */
export async function dequeue(entries: readonly Entry[]): Promise<readonly Entry[]> {
  await orElse('Writes could not be taken out of the queue: ', undefined, async () =>
    (await PersistenceManager.getInstance()).deleteItemsFromPendingTransactionQ(entries),
  );
  for (const entry of entries) ForegroundWrites.current.release(entry);
  return [];
}

/**
 * Lets writes that were laid down go out with the queue. `error` says why they were not sent at once. Never fails: as they
 * lie there, the queue takes them for sent, and finds out what became of them.
 */
export async function releaseToQueue(entries: readonly Entry[], error?: unknown): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  const outcome = {
    transactionStatus: Constants.OFFLINE_TRANSACTION_STATE_PENDING,
    tryCount: isUnanswered(error) ? 1 : 0,
    delivery: isUnanswered(error) ? ('possibly received' as const) : ('not sent' as const),
    // As long as a write may go out, its reason tells users that no answer came. Of a conflict, they hear from the queue, and
    // they see that they have to sign in again.
    exception:
      error === undefined || error instanceof ConflictError || neverReachedServer(error) ? '' : toError(error).message,
  };
  for (const entry of entries) {
    await orElse('What became of a write could not be noted: ', undefined, () => manager.keepUnsent([entry], outcome));
    ForegroundWrites.current.release(entry);
  }
  QueueAnnouncer.getInstance().announce();
}

/**
 * Keeps a write whose record couldn't be read after the server has confirmed it. Until the queue has read the record,
 * lists may still have the old values.
 */
export async function keepConfirmed(entries: readonly Entry[], saved: Row, changes: ChangeTree): Promise<void> {
  await rememberItemKeys(saved);
  // With the server's keys, new items aren't shown twice.
  const keys = new Map(Object.entries(saved.localToRemoteKeyMap).map(([localKey, key]) => [localKey, String(key)]));
  const { typeDefinition } = saved.getDefinition();
  const { changes: modifiedPayload } = putInKeys(changes, typeDefinition, saved.getPrimaryKeyValue(), keys);
  // The device doesn't have these items yet.
  const isNew = (item: ItemChange) => item.type === 'updated' && [...keys.values()].includes(String(item.primaryKey));
  for (const [name, change] of Object.entries(modifiedPayload)) {
    if (!isChildChange(change)) continue;
    const children = change.children.map((item) => (isNew(item) ? ({ ...item, type: 'created' } as ItemChange) : item));
    modifiedPayload[name] = { ...change, children };
  }
  const transactionStatus = Constants.OFFLINE_TRANSACTION_STATE_PENDING;
  const outcome = { transactionStatus, tryCount: 0, delivery: 'confirmed', exception: '', modifiedPayload } as const;
  await (await PersistenceManager.getInstance()).keepUnsent(entries, outcome);
}

/** Also when the server has done the write, and refused the question that followed. */
const neverReachedServer = (error: unknown) =>
  wasNotProcessed(error) || (error instanceof VKCoreError && wasNotProcessed(error.child));

/** Sends a write that the device has already. The answer takes it out there; without one it stays, and waits. */
export async function sendQueued({ entries, send, keep }: SentWrite): Promise<readonly Row[] | typeof leftInQueue> {
  if (entries.length === 0) {
    const answer = await send();
    await keep(answer);
    return answer;
  }
  // The queue tries at once as well, while the user goes on.
  if (isServerSilent()) {
    await releaseToQueue(entries, new Error('The server does not answer'));
    return leftInQueue;
  }
  const runtime = Runtime.current;
  const attended = ForegroundWrites.current;
  try {
    if ((await attended.waitForEarlierWrites(entries)) && (await waitsBehindOthers())) {
      await releaseToQueue(entries);
      return leftInQueue;
    }
    runtime.ended.throwIfAborted();
    const answer = await withTimeout(untilWriteTimeout.current, (timeout) =>
      RunningWrites.current.send(entries, timeout, send),
    );
    await keep(answer).catch((error: unknown) =>
      // The queue will find out that the server has it.
      VKCoreLogger.getLogger().error('The outcome of a write could not be kept on the device: ', error),
    );
    return answer;
  } catch (error) {
    // The next run goes on with it.
    if (runtime.ended.aborted) throw error;
    if (!canRetryLater(error)) {
      await dequeue(entries);
      throw error;
    }
    await releaseToQueue(entries, error);
    return leftInQueue;
  } finally {
    for (const entry of entries) attended.release(entry);
  }
}

/** Whether the write before it got no answer, or others were queued meanwhile. It must not overtake them. */
async function waitsBehindOthers(): Promise<boolean> {
  return (await PersistenceManager.getInstance()).hasWaitingWrites(ForegroundWrites.current.seqNos);
}

/**
 * Whether the device went offline, no answer came, the user has to sign in again first, or somebody else has changed the same
 * values: the queue asks the user whose values stand. All else is for the user to know at once.
 */
const canRetryLater = (error: unknown) =>
  isUnanswered(error) ||
  error instanceof ConflictError ||
  wasNotProcessed(error) ||
  (error instanceof VKCoreError && error.errorCode === VKCoreErrorCode.NETWORK_UNAVAILABLE);

/**
 * Gives up on a write when `untilTooLate` resolves before the answer has come, so that it counts as unanswered. The
 * signal tells what is on its way for it.
 */
export async function withTimeout<Answer>(
  untilTooLate: (done: AbortSignal) => Promise<void>,
  send: (signal: AbortSignal) => Promise<Answer>,
): Promise<Answer> {
  const [impatience, done] = [new AbortController(), new AbortController()];
  const outOfTime = untilTooLate(AbortSignal.any([Runtime.current.ended, done.signal])).then(() => {
    impatience.abort(new DOMException('No answer came in time', 'TimeoutError'));
    throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'No answer came in time');
  });
  try {
    return await Promise.race([send(impatience.signal), outOfTime]);
  } finally {
    outOfTime.catch(() => {});
    done.abort();
  }
}
