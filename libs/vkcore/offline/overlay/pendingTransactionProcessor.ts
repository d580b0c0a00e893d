import { Constants } from '../../constants/index.ts';
import { isFormerUsersDataClosed, isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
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
import { moveRecords } from './listChanges.ts';
import { createQueryTest } from './queryTest.ts';
import { QueuedWrites } from './queuedWrites.ts';

/** The strongest last. */
const states: readonly string[] = [
  Constants.OFFLINE_TRANSACTION_STATE_PENDING,
  Constants.OFFLINE_TRANSACTION_STATE_IN_PROGRESS,
  Constants.OFFLINE_TRANSACTION_STATE_FAILED,
  Constants.OFFLINE_TRANSACTION_STATE_CONFLICT,
];

/** By object type and primary key, the strongest state of a record's waiting writes. */
function calculateStates(entries: readonly PendingTransactionQDescrip[]): Record<string, Record<string, string>> {
  const found: Record<string, Record<string, string>> = {};
  for (const { objectType, primaryKey, transactionStatus } of entries) {
    found[objectType] ??= {};
    const ofType = found[objectType];
    if (states.indexOf(transactionStatus) > states.indexOf(ofType[primaryKey] ?? '')) {
      ofType[primaryKey] = transactionStatus;
    }
  }
  return found;
}

/** Returns the writes that users have to know about. */
const findListed = (entries: readonly PendingTransactionQDescrip[]) =>
  ForegroundWrites.current.exclude(entries).filter(({ delivery }) => delivery !== 'confirmed');

const lastSyncKey = 'last_sync_processed';

/**
 * Sends the writes that wait for the server, and shows records as the user left them until then. Only what the user does
 * with a single write can fail: of all else the answer says how it went.
 */
export class PendingTransactionProcessor {
  /** The writes that a page's rows show. Its list goes by the same ones: the queue may be sent in between. */
  readonly #shown = new WeakMap<CollectionOfRows, QueuedWrites>();

  static getInstance(): PendingTransactionProcessor {
    return Runtime.current.get(PendingTransactionProcessor);
  }

  /** When the writes were last sent. */
  get lastSyncProcessed(): Date | undefined {
    const time = WebStoreFactory.getLocalStore().get(lastSyncKey);
    return typeof time === 'number' ? new Date(time) : undefined;
  }

  set lastSyncProcessed(time: Date) {
    WebStoreFactory.getLocalStore().set(lastSyncKey, time.getTime());
  }

  /** Sends the queue, unless it is being sent. */
  async process(): Promise<string> {
    const mayWork = (await isOfflineReadEnabled()) || (await hasLeftWrites());
    return mayWork ? queueReplay.current.process() : 'offline disabled';
  }

  /** Sends a write once more that the server rejected. */
  async retryPTQEntry(seqNo: number): Promise<true> {
    if (await isOfflineReadEnabled()) await queueReplay.current.retry(seqNo);
    return true;
  }

  /** Takes a write back. */
  deletePTQEntry(seqNo: number): Promise<true> {
    return this.deletePTQEntries([seqNo]);
  }

  /** Takes writes back, all or none. */
  async deletePTQEntries(seqNos: readonly number[]): Promise<true> {
    if (await isOfflineReadEnabled()) await queueReplay.current.cancel(seqNos);
    return true;
  }

  /** Keeps what became of a write, for support. Never fails: the write itself is done. */
  async addToTransactionLog(record: TransactionLogRecord): Promise<void> {
    try {
      const manager = await PersistenceManager.getInstance();
      if (manager.isDBCreated()) await manager.addTransactionLog(record);
    } catch {
      // The database has logged it.
    }
  }

  /** All waiting writes in their order, each with its record. */
  getPTQEntriesWithRows(): Promise<readonly PendingTransactionQDescrip[]> {
    return withQueue('getPTQEntriesWithRows', { off: [], failed: [] }, async (writes, manager) => {
      rememberLastPendingWrite(writes.entries);
      await addRows(manager, writes);
      return findListed(writes.entries);
    });
  }

  /** For the screens that mark records whose writes wait, failed or met a conflict. */
  getObjectStates(): Promise<QueueState> {
    const none = this._calculateObjectStates([]);
    return withQueue('getObjectStates', { off: none, failed: none }, async ({ entries }) =>
      this._calculateObjectStates(findListed(entries)),
    );
  }

  /** Lays the waiting writes over the rows, and takes out those that the user deleted. */
  addPTQTransactionsToRows(page: CollectionOfRows): Promise<string> {
    const answers = { off: 'offline not enabled', failed: 'failed to addPTQTransactionsToRows' };
    return withQueue('addPTQTransactionsToRows', answers, async (writes) => {
      const rows = page.getRows().filter((row) => !writes.isDeleted(row));
      for (const row of rows) writes.show(row);
      page.setRows(rows);
      this.#shown.set(page, writes);
      return 'successfully applied transactions';
    });
  }

  /**
   * Gives a list the records that waiting writes brought into it, on its first page, and takes out those that they moved
   * out of it. To be called after `addPTQTransactionsToRows`. A request that has several queries, or parameters of its
   * own, is one `Query` with all their parameters.
   */
  addLocalCreatesForResource(
    page: CollectionOfRows,
    objectType: string,
    shape: ShapedTypeDefinition,
    query?: Query,
    queryValues?: QueryValues,
  ): Promise<string> {
    const answers = { off: 'offline not enabled', failed: 'failed to addLocalCreatesForResource' };
    const shown = this.#shown.get(page);
    this.#shown.delete(page);
    const move = async (writes: QueuedWrites, manager: PersistenceManager) => {
      await moveRecords(manager, writes, page, { objectType, shape, query, queryValues });
      return 'successfully added creates';
    };
    return withQueue('addLocalCreatesForResource', answers, move, shown);
  }

  _calculateObjectStates(entries: readonly PendingTransactionQDescrip[]): QueueState {
    return { ...calculateStates(entries), queueStatus: { lastProcessed: this.lastSyncProcessed } };
  }

  _rowMatchesQuery(row: Row, query: Query, queryValues?: QueryValues): boolean {
    return createQueryTest(query, queryValues, row.getDefinition().typeDefinition)(row.getCurrentValues());
  }
}

/** Whether writes wait from the time before the company switched offline work off. */
async function hasLeftWrites(): Promise<boolean> {
  if (isFormerUsersDataClosed()) return false;
  const manager = await PersistenceManager.getInstance();
  return manager.isDBCreated() && manager.hasWaitingWrites();
}

/** `off` is the answer while no records are kept on the device. */
async function withQueue<Answer>(
  operation: string,
  { off, failed }: { readonly off: Answer; readonly failed: Answer },
  work: (writes: QueuedWrites, manager: PersistenceManager) => Promise<Answer>,
  known?: QueuedWrites,
): Promise<Answer> {
  try {
    const { ended } = Runtime.current;
    if (!(await isOfflineReadEnabled())) return off;
    const manager = await PersistenceManager.getInstance();
    const writes = known ?? (await QueuedWrites.read(manager));
    // The work would ask the next run of the app for its definition, and so load it before its start does.
    return ended.aborted ? failed : await work(writes, manager);
  } catch (error) {
    VKCoreLogger.getLogger().error(`PendingTransactionProcessor ${operation} ERROR: `, error);
    return failed;
  }
}
