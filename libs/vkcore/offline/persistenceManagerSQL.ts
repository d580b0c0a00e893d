import { DatabaseError } from 'platform';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { MobileDatabase } from './db/mobileDatabase.ts';
import type { UrlDescrip } from './descriptors/urlDescrip.ts';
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
  readonly #database = new MobileDatabase(Runtime.current);
  readonly #storage = new StorageUse(this.#database);
  readonly #records = new CachedRecords(this.#database);
  readonly #queries = new LocalQueries(this.#database, this.#records);
  readonly #pages = new CachedPages(this.#database, this.#records, this.#storage);
  readonly #keys = new LocalKeys(this.#database);
  readonly #queue = new TransactionQueue(this.#database);
  readonly #parkedWrites = new ParkedWrites(this.#database, Runtime.current.platform);
  /**
   * All operations that the rest of the core may use. These are the arrow functions of each topic, because spreading an
   * object leaves out its methods.
   */
  readonly operations = {
    ...this.#storage,
    ...this.#records,
    ...this.#queries,
    ...this.#pages,
    ...this.#keys,
    ...this.#queue,
    ...this.#parkedWrites,
    ...new CachedAnswers(this.#database),
    ...new Preferences(this.#database),
    ...new Keywords(this.#database),
    ...new Drafts(this.#database),
    ...new LocalWrites(this.#database, this.#records, this.#keys, this.#queue),
    ...new SettledWrites(this.#database, this.#records, this.#keys, this.#queue),
    ...new UsedRecords(this.#database, this.#records, this.#queries),
    ...new Notifications(this.#database),
    ...new CalendarSync(this.#database),
    ...new Attachments(this.#database),
    ...new ActionUse(this.#database),
    ...new TransactionLog(this.#database),
    ...new Clearing(this.#database, this.#parkedWrites),
    addUrl: (answer: UrlDescrip) => this.#pages.addUrl(answer),
  };
  /** True when another tab of this browser uses the database. Only that tab can store changes. */
  isInOtherTab = false;
  #opening: Promise<void> | undefined;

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
