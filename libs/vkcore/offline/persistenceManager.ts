import { Runtime } from '../runtime/runtime.ts';
import { PersistenceManagerSQL } from './persistenceManagerSQL.ts';
import type { StorageUse } from './sql/storage.ts';

/** All that the rest of the core may do with the records and writes that the device keeps. */
export class PersistenceManager {
  readonly #sql: PersistenceManagerSQL;

  constructor(runtime: Runtime) {
    this.#sql = runtime.get(PersistenceManagerSQL);
  }

  /** Never fails: see `isDBCreated`. */
  static async getInstance(): Promise<PersistenceManager> {
    const runtime = Runtime.current;
    await PersistenceManagerSQL.getInstance();
    return runtime.get(PersistenceManager);
  }

  /** Whether records are kept in the document database instead, which takes no offline writes. */
  isNonSQL(): boolean {
    return false;
  }

  /** Whether the database is open. Without it, offline reading and writing are off. */
  isDBCreated(): boolean {
    return this.#sql.isDBCreated();
  }

  getCurrentDatabaseSize: StorageUse['getCurrentDatabaseSize'] = () => this.#sql.storage.getCurrentDatabaseSize();
  setMaximumStorageLimit: StorageUse['setMaximumStorageLimit'] = (bytes) =>
    this.#sql.storage.setMaximumStorageLimit(bytes);
  getMaximumStorageLimit: StorageUse['getMaximumStorageLimit'] = () => this.#sql.storage.getMaximumStorageLimit();
}
