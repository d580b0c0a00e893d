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

/** The database loads with the first store, and only in a browser. */
async function loadDatabase() {
  const [{ default: Database }, { default: find }] = await Promise.all([
    import('pouchdb-browser'),
    import('pouchdb-find'),
  ]);
  return Database.plugin(find);
}

interface Found extends Content {
  readonly _id: string;
  readonly _rev: string;
  readonly _attachments?: Attachments | undefined;
}

const withBytes = { attachments: true, binary: true } as const;

/** The database's own `find` stops at 25 documents unless it is told a limit. */
const ALL = 1e9;

/** Other pages write, too. */
const ATTEMPTS = 5;

const hasStatus = (error: unknown, status: number) => isObject(error) && error.status === status;

/** Another page has deleted the database, and this one's connection went with it. */
const isDisconnected = (error: unknown) =>
  isObject(error) &&
  /destroyed|clos(?:ed|ing)|went.bad|not found/i.test(`${error.message} ${error.reason} ${error.name}`);

const isDesign = (id: string) => id.startsWith('_design/');

/** Only what the index can answer: paths with the value that they must have. */
const isIndexed = (selector: Selector, index: readonly string[]) =>
  Object.entries(selector).every(([path, value]) => path.startsWith('metadata.') && !isObject(value)) &&
  index.some((path) => path in selector);

/** A document for each record in a database of the browser. Bytes are kept as they are. */
export class DocumentDBPersistenceStore extends PersistenceStore {
  #options: DatabaseOptions = {};
  #index: readonly string[] = [];
  #database: Promise<Database> | undefined;

  override async Init(options: StoreOptions = {}): Promise<void> {
    await super.Init(options);
    const { version: _version, skipMetadata: _skip, adapter, index, ...more } = options;
    if (index !== undefined && !Array.isArray(index)) logger.error('index must be an array');
    this.#index = Array.isArray(index) ? index.filter((path) => path !== 'key') : [];
    this.#options = { ...more, ...(adapter && { adapter: adapter.name }) };
    try {
      if (adapter?.plugin) (await loadDatabase()).plugin(adapter.plugin as Plugin);
      await this.#open();
    } catch (error) {
      if (adapter) logger.error('Please make sure the needed plugin and adapter are installed.', adapter.name, error);
      throw error;
    }
  }

  #open(): Promise<Database> {
    this.#database = this.#connect();
    return this.#database;
  }

  async #connect(): Promise<Database> {
    const Database = await loadDatabase();
    const database = new Database<Content>(`${this.name}${this.getVersion()}`, this.#options);
    if (this.#index.length > 0) {
      await database
        .createIndex({ index: { fields: [...this.#index], name: `${this.name}-${this.#index.join('-')}` } })
        .catch((error: unknown) => logger.warn(`creating index on ${this.#index} failed with error `, error));
    }
    return database;
  }

  async #run<Result>(work: (database: Database) => Promise<Result>): Promise<Result> {
    try {
      return await work(await (this.#database ?? this.#open()));
    } catch (error) {
      if (!isDisconnected(error)) throw error;
      return work(await this.#open());
    }
  }

  /** Undefined when there is none. */
  #read(key: StoreKey): Promise<Found | undefined> {
    return this.#run(async (database) => {
      try {
        return await database.get(String(key), withBytes);
      } catch (error) {
        if (hasStatus(error, 404)) return undefined;
        throw error;
      }
    });
  }

  /** Writes over what another page wrote meanwhile, unless the caller expects a version. */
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
    // Of two rows with one key the later wins.
    const byId = new Map(rows.map((row) => [String(row.key), row]));
    if (byId.size === 0) return;
    const results = await this.#run(async (database) => {
      const known = await database.allDocs({ keys: [...byId.keys()] });
      const revisions = new Map(
        known.rows.flatMap((row) => ('id' in row && !row.value.deleted ? [[row.id, row.value.rev] as const] : [])),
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
      if (!row) throw result;
      await this.upsert(row.key, row.metadata, row.value);
    }
  }

  /** The index answers for what it knows. All else reads every document. */
  #search(selector: Selector | undefined): Promise<Found[]> {
    return this.#run<Found[]>(async (database) => {
      if (selector && isIndexed(selector, this.#index)) {
        const others = this.#index.filter((path) => !(path in selector)).map((path) => [path, { $gt: null }]);
        const { docs } = await database.find({ selector: { ...selector, ...Object.fromEntries(others) }, limit: ALL });
        return Promise.all(docs.map((doc) => ('_attachments' in doc ? database.get(doc._id, withBytes) : doc)));
      }
      const test = compileSelector(selector);
      const { rows } = await database.allDocs({ include_docs: true, ...withBytes });
      return rows.flatMap(({ id, doc }) => (doc && !isDesign(id) && test({ ...doc, key: id }) ? [doc] : []));
    });
  }

  async find({ selector, fields, sort }: FindExpression = {}): Promise<unknown[]> {
    const found = await Promise.all(
      (await this.#search(selector)).map(async ({ _id: key, metadata, value, _attachments }) => {
        return { key, metadata, value: await restoreBytes(value, _attachments) };
      }),
    );
    return sortRows(found, sort).map((record) => (fields ? assembleObject(record, fields) : record.value));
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
      const found = await this.#search(expression.selector);
      const markers = found.map(({ _id, _rev, key }) => ({ _id, _rev, key, value: null, _deleted: true }));
      const results = await this.#run((database) => database.bulkDocs(markers));
      const failed = results.find((result) => 'error' in result);
      if (failed) throw failed;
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

function toDocument({ key, metadata, value: whole }: Content) {
  const { value, attachments: _attachments } = separateBytes(whole);
  return { _id: String(key), key, metadata, value, _attachments };
}
