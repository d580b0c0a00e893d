import { DatabaseError } from 'platform';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { MobileDatabase } from './db/mobileDatabase.ts';
import { reportNoStorage } from './hooks.ts';
import { ParkedWrites } from './parking/parkedWrites.ts';
import { ActionUse } from './sql/actionUse.ts';
import { Attachments } from './sql/attachments.ts';
import { CachedAnswers } from './sql/caches.ts';
import { CalendarSync } from './sql/calendar.ts';
import { Clearing } from './sql/clearing.ts';
import { Drafts } from './sql/drafts.ts';
import { Keywords } from './sql/keywords.ts';
import { LocalKeys } from './sql/localKeys.ts';
import { LocalWrites } from './sql/localWrites.ts';
import { Notifications } from './sql/notifications.ts';
import { CachedPages } from './sql/pages.ts';
import { Preferences } from './sql/preferences.ts';
import { LocalQueries } from './sql/queries.ts';
import { TransactionQueue } from './sql/queue.ts';
import { UsedRecords } from './sql/recents.ts';
import { CachedRecords } from './sql/records.ts';
import { SettledWrites } from './sql/settledWrites.ts';
import { StorageUse } from './sql/storage.ts';
import { TransactionLog } from './sql/transactionLog.ts';

/** The encrypted database on the device, with one object for each topic. */
export class PersistenceManagerSQL {
  readonly #database: MobileDatabase;
  readonly storage: StorageUse;
  readonly records: CachedRecords;
  readonly queries: LocalQueries;
  readonly pages: CachedPages;
  readonly keys: LocalKeys;
  readonly answers: CachedAnswers;
  readonly preferences: Preferences;
  readonly keywords: Keywords;
  readonly drafts: Drafts;
  readonly queue: TransactionQueue;
  readonly localWrites: LocalWrites;
  readonly settledWrites: SettledWrites;
  readonly parkedWrites: ParkedWrites;
  readonly usedRecords: UsedRecords;
  readonly notifications: Notifications;
  readonly calendar: CalendarSync;
  readonly attachments: Attachments;
  readonly actions: ActionUse;
  readonly log: TransactionLog;
  readonly clearing: Clearing;
  /** True when another tab of this browser uses the database. Only that tab can store changes. */
  isInOtherTab = false;
  #opening: Promise<void> | undefined;

  constructor(runtime: Runtime) {
    const database = new MobileDatabase(runtime);
    this.#database = database;
    this.storage = new StorageUse(database);
    this.records = new CachedRecords(database);
    this.queries = new LocalQueries(database, this.records);
    this.pages = new CachedPages(database, this.records, this.storage);
    this.keys = new LocalKeys(database);
    this.answers = new CachedAnswers(database);
    this.preferences = new Preferences(database);
    this.keywords = new Keywords(database);
    this.drafts = new Drafts(database);
    this.queue = new TransactionQueue(database);
    this.localWrites = new LocalWrites(database, this.records, this.keys, this.queue);
    this.settledWrites = new SettledWrites(database, this.records, this.keys, this.queue);
    this.parkedWrites = new ParkedWrites(database, runtime.platform);
    this.usedRecords = new UsedRecords(database, this.records, this.queries);
    this.notifications = new Notifications(database);
    this.calendar = new CalendarSync(database);
    this.attachments = new Attachments(database);
    this.actions = new ActionUse(database);
    this.log = new TransactionLog(database);
    this.clearing = new Clearing(database, this.parkedWrites);
  }

  /**
   * Opens the database on the first call. Never rejects: without a database, offline reading and writing are turned
   * off.
   */
  static async getInstance(): Promise<PersistenceManagerSQL> {
    const runtime = Runtime.current;
    const manager = runtime.get(PersistenceManagerSQL);
    // `createOrOpenDB` has logged the failure, and `isDBCreated` returns false.
    manager.#opening ??= manager.createOrOpenDB().catch(() => {});
    await manager.#opening;
    await manager.#database.settled();
    // Leaves the session alone if this runtime has ended: the next one uses the same session, but opens its own
    // database.
    if (!manager.isDBCreated() && !runtime.ended.aborted) {
      const session = WebStoreFactory.getSessionStore();
      session.set('offline_readEnabled', false);
      session.set('offline_writeEnabled', false);
    }
    return manager;
  }

  async createOrOpenDB(): Promise<void> {
    try {
      await this.#database.open();
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in createOrOpenDB. ERROR: ', error);
      this.isInOtherTab = error instanceof DatabaseError && error.code === 'in-use';
      if (!(error instanceof DatabaseError && error.code === 'unsupported')) throw error;
      reportNoStorage.current();
      throw new Error("Current browser type doesn't support WebSQL", { cause: error });
    }
  }

  isDBCreated(): boolean {
    return this.#database.isOpen;
  }
}
