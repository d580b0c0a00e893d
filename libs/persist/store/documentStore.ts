import type { Attachments, DatabaseOptions, Plugin, Database as PouchDatabase } from 'pouchdb-browser';
import { logger } from '../logger.ts';
import { restoreBytes, separateBytes } from './byteData.ts';
import { assembleObject, isObject } from './paths.ts';
import {
  type FindExpression,
  PersistenceStore,
  type RecordMetadata,
  type StoreKey,
  type StoreOptions,
  type UpsertRow,
  versionConflict,
} from './persistenceStore.ts';
import { compileSelector, type Selector } from './selectors.ts';
import { sortRows } from './sorting.ts';

interface Content {
  key: StoreKey;
  metadata?: RecordMetadata | undefined;
  value: unknown;
}

type Database = PouchDatabase<Content>;

/** Loads the database library when the first store is opened, and only in a browser. */
async function loadDatabase() {
  const [{ default: Database }, { default: find }] = await Promise.all([
    import('pouchdb-browser'),
    import('pouchdb-find'),
  ]);
  return Database.plugin(find);
}

interface StoredDocument extends Content {
  readonly _id: string;
  readonly _rev: string;
  readonly _attachments?: Attachments | undefined;
}

const withBytes = { attachments: true, binary: true } as const;

/** Without a limit, the database's own `find` returns only 25 documents. */
const ALL = 1e9;

/** Attempts per operation, since other pages may write at the same time. */
const ATTEMPTS = 5;

const hasStatus = (error: unknown, status: number) => isObject(error) && error.status === status;

const isFull = (error: unknown) => isObject(error) && error.reason === 'QuotaExceededError';

/** If the device is full, returns a clear error instead of the database's own. */
const toClearError = (error: unknown) =>
  isFull(error) ? new DOMException('The device has no room left for the data', 'QuotaExceededError') : error;

/** Whether the connection has become useless: another page has deleted the database, or the device was full. */
const isDisconnected = (error: unknown) =>
  isObject(error) &&
  /destroyed|clos(?:ed|ing)|went.bad|not found/i.test(`${error.message} ${error.reason} ${error.name}`);

/** Whether a document belongs to the database itself, which stores the definitions of its indexes in this way. */
const isDesign = (id: string) => id.startsWith('_design/');

/** Doesn't keep former versions of documents. Nobody needs them, and they would fill the device. */
const withoutHistory = { auto_compaction: true, revs_limit: 1 } as const;

const hasOnlyKeyConditions = (selector: Selector) => Object.keys(selector).every((path) => path === 'key');

/** Returns the keys that a selector lists. Undefined if it contains other conditions. */
function namedKeys({ key, ...others }: Selector): string[] | undefined {
  if (Object.keys(others).length > 0) return undefined;
  const list = isObject(key) && Object.keys(key).join() === '$in' ? key.$in : [key];
  const isKeyList = Array.isArray(list) && list.every((one) => typeof one === 'string' || typeof one === 'number');
  return isKeyList ? [...new Set(list.map(String))] : undefined;
}

/** Whether the index can answer a selector. The selector must contain only metadata paths with exact values. */
const isIndexed = (selector: Selector, index: readonly string[]) =>
  Object.entries(selector).every(([path, value]) => path.startsWith('metadata.') && !isObject(value)) &&
  index.some((path) => path in selector);

/** Stores each record as a document in a browser database. Binary data needs no conversion. */
export class DocumentDBPersistenceStore extends PersistenceStore {
  #options: DatabaseOptions = {};
  #index: readonly string[] = [];
  #database: Promise<Database> | undefined;

  override async Init(options: StoreOptions = {}): Promise<void> {
    await super.Init(options);
    const { version: _version, skipMetadata: _skip, adapter, index, ...databaseOptions } = options;
    if (index !== undefined && !Array.isArray(index)) logger.error('index must be an array');
    this.#index = Array.isArray(index) ? index.filter((path) => path !== 'key') : [];
    this.#options = { ...withoutHistory, ...databaseOptions, ...(adapter && { adapter: adapter.name }) };
    try {
      if (adapter?.plugin) (await loadDatabase()).plugin(adapter.plugin as Plugin);
      await this.#open();
    } catch (error) {
      if (adapter) logger.error('Please make sure the needed plugin and adapter are installed.', adapter.name, error);
      throw error;
    }
  }

  #open(): Promise<Database> {
    const connection = this.#connect();
    this.#database = connection;
    // After an error, the next call tries again.
    connection.catch(() => {
      if (this.#database === connection) this.#database = undefined;
    });
    return connection;
  }

  async #connect(): Promise<Database> {
    const Database = await loadDatabase();
    const database = new Database<Content>(`${this.name}${this.getVersion()}`, this.#options);
    // Rejects if the browser doesn't allow the database.
    await database.info();
    if (this.#index.length > 0) {
      await database
        .createIndex({ index: { fields: [...this.#index], name: `${this.name}-${this.#index.join('-')}` } })
        .catch((error: unknown) => logger.warn(`creating index on ${this.#index} failed with error `, error));
    }
    return database;
  }

  async #run<Result>(work: (database: Database) => Promise<Result>): Promise<Result> {
    for (let attempt = 1; ; attempt++) {
      const connection = this.#database ?? this.#open();
      try {
        return await work(await connection);
      } catch (error) {
        if (!isDisconnected(error)) throw error;
        // The database releases its connection only after it has reported the error.
        await new Promise((resolve) => setTimeout(resolve));
        if (this.#database === connection) this.#database = undefined;
        if (attempt === ATTEMPTS) throw toClearError(error);
      }
    }
  }

  /** Undefined if there is no such document. */
  #read(key: StoreKey): Promise<StoredDocument | undefined> {
    return this.#run(async (database) => {
      try {
        return await database.get(String(key), withBytes);
      } catch (error) {
        if (hasStatus(error, 404)) return undefined;
        throw error;
      }
    });
  }

  /**
   * Repeats a write if another page has changed the document in the meantime. This overwrites the other page's change,
   * unless the caller expects a certain version.
   */
  async #retry(work: () => Promise<unknown>): Promise<void> {
    for (let attempt = 1; ; attempt++) {
      try {
        await work();
        return;
      } catch (error) {
        if (error === versionConflict || !hasStatus(error, 409) || attempt === ATTEMPTS) throw error;
      }
    }
  }

  async upsert(
    key: StoreKey,
    metadata: RecordMetadata | undefined,
    value: unknown,
    expectedVersionIdentifier?: string,
  ): Promise<void> {
    const document = toDocument({ key, metadata, value });
    await this.#retry(async () => {
      const current = await this.#read(key);
      if (current && expectedVersionIdentifier && current.metadata?.versionIdentifier !== expectedVersionIdentifier) {
        throw versionConflict;
      }
      await this.#run((database) => database.put({ ...document, ...(current && { _rev: current._rev }) }));
    });
  }

  async upsertAll(rows: readonly UpsertRow[] = []): Promise<void> {
    // If two rows have the same key, the last one is stored.
    const byId = new Map(rows.map((row) => [String(row.key), row]));
    if (byId.size === 0) return;
    const results = await this.#run(async (database) => {
      const existing = await database.allDocs({ keys: [...byId.keys()] });
      const revisions = new Map(
        existing.rows.flatMap((row) => ('id' in row && !row.value.deleted ? [[row.id, row.value.rev] as const] : [])),
      );
      return database.bulkDocs(
        [...byId].map(([id, row]) => {
          const revision = revisions.get(id);
          return { ...toDocument(row), ...(revision && { _rev: revision }) };
        }),
      );
    });
    for (const result of results) {
      if (!('error' in result)) continue;
      const row = hasStatus(result, 409) && result.id ? byId.get(result.id) : undefined;
      if (!row) throw toClearError(result);
      await this.upsert(row.key, row.metadata, row.value);
    }
  }

  /** Uses keys or the index if possible, and reads every document otherwise. */
  #search(selector: Selector | undefined): Promise<readonly StoredDocument[]> {
    return this.#run<readonly StoredDocument[]>(async (database) => {
      if (selector && hasOnlyKeyConditions(selector)) {
        const keys = namedKeys(selector) ?? (await readRevisions(database, selector)).map(({ _id }) => _id);
        return readDocuments(database, { keys });
      }
      if (!selector || !isIndexed(selector, this.#index)) {
        return (await readDocuments(database)).filter(compileSelector(selector));
      }
      // The database uses an index only if the selector has a condition for each path of the index.
      const otherConditions = this.#index.filter((path) => !(path in selector)).map((path) => [path, { $gt: null }]);
      const { docs } = await database.find({
        selector: { ...selector, ...Object.fromEntries(otherConditions) },
        limit: ALL,
      });
      return docs;
    });
  }

  /** Reads binary data separately: most documents have none, and searches skip many that do. */
  async #readBytes({ _id, value, _attachments }: StoredDocument): Promise<unknown> {
    if (!_attachments) return value;
    const document = await this.#read(_id);
    return document && restoreBytes(document.value, document._attachments);
  }

  async find({ selector, fields, sort }: FindExpression = {}): Promise<unknown[]> {
    const needsBytes = !fields || fields.some((path) => path.startsWith('value'));
    const records = await Promise.all(
      (await this.#search(selector)).map(async (document) => {
        const value = needsBytes ? await this.#readBytes(document) : document.value;
        return { key: document._id, metadata: document.metadata, value };
      }),
    );
    return sortRows(records, sort).map((record) => (fields ? assembleObject(record, fields) : record.value));
  }

  async findByKey(key: StoreKey): Promise<unknown> {
    const document = await this.#read(key);
    return document && restoreBytes(document.value, document._attachments);
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    if (key === '') return false;
    let isStored = false;
    await this.#retry(async () => {
      const document = await this.#read(key);
      if (!document) return;
      isStored = true;
      await this.#run((database) => database.remove(document._id, document._rev));
    });
    return isStored;
  }

  async delete(expression?: FindExpression): Promise<void> {
    if (!expression) {
      await this.#run((database) => database.destroy());
      await this.#open();
      return;
    }
    await this.#retry(async () => {
      const { selector = {} } = expression;
      const documents = await (hasOnlyKeyConditions(selector)
        ? this.#run((database) => readRevisions(database, selector))
        : this.#search(selector));
      const deletions = documents.map(({ _id, _rev }) => ({ _id, _rev, key: _id, value: null, _deleted: true }));
      const results = await this.#run((database) => database.bulkDocs(deletions));
      const failed = results.find((result) => 'error' in result);
      if (failed) throw toClearError(failed);
    });
  }

  async keys(): Promise<StoreKey[]> {
    const { rows } = await this.#run((database) => database.allDocs());
    return rows.map(({ id }) => id).filter((id) => !isDesign(id));
  }

  async updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void> {
    const document = await this.#read(currentKey);
    if (!document || String(currentKey) === String(newKey)) return;
    const value = await restoreBytes(document.value, document._attachments);
    await this.upsert(newKey, document.metadata, value);
    await this.removeByKey(currentKey);
  }
}

/** Finds documents without reading their contents. */
async function readRevisions(database: Database, selector: Selector) {
  const test = compileSelector(selector);
  const { rows } = await database.allDocs();
  return rows.flatMap(({ id, value }) => (!isDesign(id) && test({ key: id }) ? [{ _id: id, _rev: value.rev }] : []));
}

async function readDocuments(
  database: Database,
  options: { readonly keys?: string[] } = {},
): Promise<StoredDocument[]> {
  const { rows } = await database.allDocs({ include_docs: true, ...options });
  return rows.flatMap((row) => ('doc' in row && row.doc && !isDesign(row.id) ? [{ ...row.doc, key: row.id }] : []));
}

function toDocument({ key, metadata, value: originalValue }: Content) {
  const { value, attachments: _attachments } = separateBytes(originalValue);
  return { _id: String(key), key, metadata, value, _attachments };
}
