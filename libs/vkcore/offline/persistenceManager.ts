import { useDocumentStoreForCache } from '../definition/offlineSwitches.ts';
import type { QueryParam } from '../model/queryParam.ts';
import type { QuerySet } from '../model/querySet.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { ObjectDescrip } from './descriptors/objectDescrip.ts';
import { PersistenceManagerSQL } from './persistenceManagerSQL.ts';

/** Returns the manager that stores records in the document database. */
export const documentCache = new Hook<(() => Promise<PersistenceManager>) | undefined>(undefined);

/** An object with the operations of the SQL database. */
const DatabaseOperations = class {
  constructor() {
    Object.assign(this, Runtime.current.get(PersistenceManagerSQL).operations);
  }
} as new () => PersistenceManagerSQL['operations'];

/** Access to the records and writes that are stored on the device, for the rest of the core. */
export class PersistenceManager extends DatabaseOperations {
  readonly #sql = Runtime.current.get(PersistenceManagerSQL);

  /** Never rejects. Check `isDBCreated` for the outcome. */
  static async getInstance(): Promise<PersistenceManager> {
    const openDocuments = useDocumentStoreForCache() && documentCache.current;
    if (openDocuments) return openDocuments();
    const manager = Runtime.current.get(PersistenceManager);
    await PersistenceManagerSQL.getInstance();
    return manager;
  }

  /** True when records are stored in the document database instead, which doesn't support offline writes. */
  isNonSQL(): boolean {
    return false;
  }

  /** True when the database is open. Without it, offline reading and writing are off. */
  isDBCreated(): boolean {
    return this.#sql.isDBCreated();
  }

  /** True when the database can't be opened because another tab of this browser uses it. */
  isInOtherTab(): boolean {
    return this.#sql.isInOtherTab;
  }

  /** Like `findByText`, for callers that don't need the total. */
  async getObjectsUsingSearchTextAndQParams(
    text: string,
    limit?: number,
    resources?: readonly string[],
    query?: QuerySet,
    sort?: readonly QueryParam[],
  ): Promise<readonly ObjectDescrip[]> {
    return (await this.findByText({ text, limit, resources, query, sort })).records;
  }
}
