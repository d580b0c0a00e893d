import { DatabaseError } from 'platform';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { MobileDatabase } from './db/mobileDatabase.ts';
import { LocalQueries } from './sql/queries.ts';
import { CachedRecords } from './sql/records.ts';
import { StorageUse } from './sql/storage.ts';

/** The encrypted database on the device, with one object for each topic that it keeps. */
export class PersistenceManagerSQL {
  readonly #database: MobileDatabase;
  readonly storage: StorageUse;
  readonly records: CachedRecords;
  readonly queries: LocalQueries;
  #opening: Promise<void> | undefined;

  constructor(runtime: Runtime) {
    const database = new MobileDatabase(runtime);
    this.#database = database;
    this.storage = new StorageUse(database);
    this.records = new CachedRecords(database);
    this.queries = new LocalQueries(database, this.records);
  }

  /** Opens the database when first asked for. Never fails: without a database, offline reading and writing are off. */
  static async getInstance(): Promise<PersistenceManagerSQL> {
    const manager = Runtime.current.get(PersistenceManagerSQL);
    manager.#opening ??= manager.createOrOpenDB().catch(() => {});
    await manager.#opening;
    if (!manager.isDBCreated()) {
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
      if (!(error instanceof DatabaseError && error.code === 'unsupported')) throw error;
      throw new Error("Current browser type doesn't support WebSQL", { cause: error });
    }
  }

  isDBCreated(): boolean {
    return this.#database.isOpen;
  }
}
