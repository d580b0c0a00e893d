import { Runtime } from '../runtime/runtime.ts';
import { PersistenceManagerSQL } from './persistenceManagerSQL.ts';
import type { LocalQueries } from './sql/queries.ts';
import type { CachedRecords } from './sql/records.ts';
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

  addObject: CachedRecords['addObject'] = (...all) => this.#sql.records.addObject(...all);
  updateObject: CachedRecords['updateObject'] = (...all) => this.#sql.records.updateObject(...all);
  getObject: CachedRecords['getObject'] = (...all) => this.#sql.records.getObject(...all);
  deleteObject: CachedRecords['deleteObject'] = (...all) => this.#sql.records.deleteObject(...all);
  updateObjectAccess: CachedRecords['updateObjectAccess'] = (...all) => this.#sql.records.updateObjectAccess(...all);
  getSearchedObjects: CachedRecords['getSearchedObjects'] = (...all) => this.#sql.records.getSearchedObjects(...all);
  getChildObjectsForParent: CachedRecords['getChildObjectsForParent'] = (...all) =>
    this.#sql.records.getChildObjectsForParent(...all);
  createIndicesTableForResource: CachedRecords['createIndicesTableForResource'] = (...all) =>
    this.#sql.records.createIndicesTableForResource(...all);
  getObjectIndicesForPrimaryKey: CachedRecords['getObjectIndicesForPrimaryKey'] = (...all) =>
    this.#sql.records.getObjectIndicesForPrimaryKey(...all);

  getObjectsWithQuery: LocalQueries['getObjectsWithQuery'] = (...all) => this.#sql.queries.getObjectsWithQuery(...all);
  getObjectsUsingSearchTextAndQParams: LocalQueries['getObjectsUsingSearchTextAndQParams'] = (...all) =>
    this.#sql.queries.getObjectsUsingSearchTextAndQParams(...all);
  getIndices: LocalQueries['getIndices'] = () => this.#sql.queries.getIndices();
}
