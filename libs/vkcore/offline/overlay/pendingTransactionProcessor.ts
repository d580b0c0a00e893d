import { Constants } from '../../constants/index.ts';
import { isFormerUsersDataClosed, isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { orElse } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Query } from '../../model/query.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { QueueState } from '../../state/slices/ptq.ts';
import type { QueryValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { rememberLastPendingWrite } from '../db/lastWaitingWrite.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { TransactionLogRecord } from '../descriptors/transactionLogRecord.ts';
import { ForegroundWrites } from '../foregroundWrites.ts';
import { queueReplay } from '../hooks.ts';
import { PersistenceManager } from '../persistenceManager.ts';
import { addRows } from './entryRows.ts';
import { type ListedRecords, moveRecords } from './listChanges.ts';
import { createQueryTest } from './queryTest.ts';
import { QueuedWrites } from './queuedWrites.ts';

/** In order of importance. The most important state comes last. */
const states: readonly string[] = [
  Constants.OFFLINE_TRANSACTION_STATE_PENDING,
  Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS,
  Constants.OFFLINE_TRANSACTION_STATE_FAILED,
  Constants.OFFLINE_TRANSACTION_STATE_CONFLICT,
];

/** Returns the most important state of each record's pending writes, by object type and primary key. */
function calculateStates(entries: readonly PendingTransactionQDescrip[]): Record<string, Record<string, string>> {
  const result: Record<string, Record<string, string>> = {};
  for (const { objectType, primaryKey, transactionStatus } of entries) {
    result[objectType] ??= {};
    const statesOfType = result[objectType];
    if (states.indexOf(transactionStatus) > states.indexOf(statesOfType[primaryKey] ?? '')) {
      statesOfType[primaryKey] = transactionStatus;
    }
  }
  return result;
}

/** Returns the writes that users have to know about. */
const findListed = (entries: readonly PendingTransactionQDescrip[]) =>
  ForegroundWrites.current.exclude(entries).filter(({ delivery }) => delivery !== 'confirmed');

const lastSyncKey = 'last_sync_processed';

/**
 * Sends the pending writes, and applies them to records until the server has received them. Only retrying and canceling
 * writes can reject. The other methods report failures in their results.
 */
export class PendingTransactionProcessor {
  /**
   * The writes that were applied to a page's rows. Adding new records to the page must use the same ones, although the
   * queue may have been sent in between.
   */
  readonly #shown = new WeakMap<CollectionOfRows, QueuedWrites>();

  static getInstance(): PendingTransactionProcessor {
    return Runtime.current.get(PendingTransactionProcessor);
  }

  /** Time at which the queue was last sent. */
  get lastSyncProcessed(): Date | undefined {
    const time = WebStoreFactory.getLocalStore().get(lastSyncKey);
    return typeof time === 'number' ? new Date(time) : undefined;
  }

  set lastSyncProcessed(time: Date) {
    WebStoreFactory.getLocalStore().set(lastSyncKey, time.getTime());
  }

  /** Sends the queue, unless it's already being sent. */
  async process(): Promise<string> {
    const canSend = (await isOfflineReadEnabled()) || (await hasOlderWrites());
    return canSend ? queueReplay.current.process() : 'offline disabled';
  }

  /** Sends a write again that the server has rejected. */
  async retryPTQEntry(seqNo: number): Promise<true> {
    if (await isOfflineReadEnabled()) await queueReplay.current.retry(seqNo);
    return true;
  }

  /** Keeps another user's values in a conflict, and sends the rest of the write. */
  async discardConflicts(seqNo: number): Promise<void> {
    if (await isOfflineReadEnabled()) await queueReplay.current.discardConflicts(seqNo);
  }

  /** Cancels a write. */
  deletePTQEntry(seqNo: number): Promise<true> {
    return this.deletePTQEntries([seqNo]);
  }

  /** Cancels all of the writes, or none. */
  async deletePTQEntries(seqNos: readonly number[]): Promise<true> {
    if (await isOfflineReadEnabled()) await queueReplay.current.cancel(seqNos);
    return true;
  }

  /** Stores the outcome of a write for support. Never rejects, because the write itself is finished. */
  async addToTransactionLog(record: TransactionLogRecord): Promise<void> {
    try {
      const manager = await PersistenceManager.getInstance();
      if (manager.isDBCreated()) await manager.addTransactionLog(record);
    } catch {
      // The database has already logged the error.
    }
  }

  /** Returns all pending writes in order, each with its record. */
  getPTQEntriesWithRows(): Promise<readonly PendingTransactionQDescrip[]> {
    return withQueue('getPTQEntriesWithRows', { off: [], failed: [] }, async (writes, manager) => {
      rememberLastPendingWrite(writes.entries);
      await addRows(manager, writes);
      return findListed(writes.entries);
    });
  }

  /**
   * Applies the pending writes to the rows, and removes rows that the user has deleted. Reads the queue unless the
   * caller has just done so.
   */
  addPTQTransactionsToRows(page: CollectionOfRows, pendingWrites?: QueuedWrites): Promise<string> {
    const answers = { off: 'offline not enabled', failed: 'failed to addPTQTransactionsToRows' };
    const apply = async (writes: QueuedWrites) => {
      const rows = page.rows.filter((row) => !writes.isDeleted(row));
      for (const row of rows) writes.show(row);
      page.setRows(rows);
      this.#shown.set(page, writes);
      return 'successfully applied transactions';
    };
    return withQueue('addPTQTransactionsToRows', answers, apply, pendingWrites);
  }

  /**
   * Adds records that belong to a list because of pending writes, if this is the first page. Removes records that no
   * longer belong to the list. Call this after `addPTQTransactionsToRows`. If a request has several queries or
   * parameters of its own, pass one `Query` with all their parameters.
   */
  addLocalCreatesForResource(
    page: CollectionOfRows,
    objectType: string,
    shape: ShapedTypeDefinition,
    query?: Query,
    queryValues?: QueryValues,
    list?: Pick<ListedRecords, 'sort' | 'canContain' | 'testedAttributes'>,
  ): Promise<string> {
    const answers = { off: 'offline not enabled', failed: 'failed to addLocalCreatesForResource' };
    const shown = this.#shown.get(page);
    this.#shown.delete(page);
    const move = async (writes: QueuedWrites, manager: PersistenceManager) => {
      await moveRecords(manager, writes, page, { ...list, objectType, shape, query, queryValues });
      return 'successfully added creates';
    };
    return withQueue('addLocalCreatesForResource', answers, move, shown);
  }

  _calculateObjectStates(entries: readonly PendingTransactionQDescrip[]): QueueState {
    return { ...calculateStates(entries), queueStatus: { lastProcessed: this.lastSyncProcessed } };
  }

  _rowMatchesQuery(row: Row, query: Query, queryValues?: QueryValues): boolean {
    return createQueryTest(query, queryValues, row.getDefinition().typeDefinition)(row.currentValues);
  }
}

/** Whether writes are still pending from the time before the company disabled offline work. */
async function hasOlderWrites(): Promise<boolean> {
  if (isFormerUsersDataClosed()) return false;
  const manager = await PersistenceManager.getInstance();
  return manager.isDBCreated() && manager.hasWaitingWrites();
}

/** `off` is the result if the device doesn't store records. */
const withQueue = <Answer>(
  operation: string,
  { off, failed }: { readonly off: Answer; readonly failed: Answer },
  work: (writes: QueuedWrites, manager: PersistenceManager) => Promise<Answer>,
  knownWrites?: QueuedWrites,
): Promise<Answer> =>
  orElse(`PendingTransactionProcessor ${operation} ERROR: `, failed, async () => {
    const { ended } = Runtime.current;
    if (!(await isOfflineReadEnabled())) return off;
    const manager = await PersistenceManager.getInstance();
    const writes = knownWrites ?? (await QueuedWrites.read(manager));
    // If the run of the app has ended, the work would load the definition in the next run, before that run starts.
    return ended.aborted ? failed : work(writes, manager);
  });
