import type { SqlTransaction } from 'platform';
import { Constants } from '../../constants/index.ts';
import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { groupBy } from '../../util/groupBy.ts';
import { decodeJSON } from '../../util/json.ts';
import type { RecordValues } from '../../util/values.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { readFields, replace } from '../db/statements.ts';
import { numberOf, textOf } from '../db/values.ts';
import { encodeJSON } from '../descriptors/json.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { UrlDescrip } from '../descriptors/urlDescrip.ts';
import { IndexTable } from './indexTable.ts';
import { countKeywords } from './keywords.ts';
import { isAccessible, isNotDeleted, objectColumns, toObjectDescrip } from './objects.ts';
import type { AddingOptions, CachedRecords } from './records.ts';
import type { StorageUse } from './storage.ts';

/**
 * Decorator for methods that cache answers of the server. If the database has reached the size limit that the user set,
 * they do nothing and return undefined. Don't use it for methods that store changes of the user.
 */
function StorageLimitGuard<This extends { readonly storage: StorageUse }, Args extends unknown[], Result>(
  method: (this: This, ...args: Args) => Promise<Result | undefined>,
  _context: ClassMethodDecoratorContext<This>,
) {
  return async function (this: This, ...args: Args): Promise<Result | undefined> {
    const { storage } = this;
    const [size, limit] = await Promise.all([storage.getCurrentDatabaseSize(), storage.getMaximumStorageLimit()]);
    return size >= limit ? undefined : method.apply(this, args);
  };
}

/** One record of an answer. */
interface PageRecord {
  /** Starts at 1. */
  readonly position: number;
  readonly descriptor: ObjectDescrip;
}

/** The records of one type in an answer. */
interface PageGroup {
  readonly page: readonly PageRecord[];
  /** Undefined for items of child collections. */
  readonly type?: TypeDefinition;
}

/** The cached answers of requests: which records each one contained, in which order. */
export class CachedPages {
  /** Answers whose records haven't been stored yet, by id. */
  readonly #pendingAnswers = new Map<number, UrlDescrip>();

  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
    readonly storage: StorageUse,
  ) {}

  /**
   * Returns the id under which to store the records of a request's answer. `findUrl` finds the answer only after they
   * are stored. Undefined if the database has reached the size limit: then don't store the records.
   */
  @StorageLimitGuard
  async addUrl(answer: UrlDescrip): Promise<number | undefined> {
    const { rows } = await this.database.execute(
      'addUrl',
      `INSERT INTO url (url, timestamp, has_more, aggregations, obj_type) VALUES (?, 0, ?, ?, ?)
        ON CONFLICT (url) DO UPDATE SET url = excluded.url RETURNING url_id`,
      [answer.url, ...toAnswerColumns(answer)],
    );
    const urlId = numberOf(rows[0]?.url_id);
    if (urlId !== undefined) this.#pendingAnswers.set(urlId, answer);
    return urlId;
  }

  /** Returns the id of a request whose answer isn't a page of records, but for example a list of values. */
  getUrlId = async (url: string, objectType: string): Promise<number> => {
    const { rows } = await this.database.execute(
      'getUrlId',
      `INSERT INTO url (url, timestamp, has_more, aggregations, obj_type) VALUES (?, ?, 0, '', ?)
        ON CONFLICT (url) DO UPDATE SET timestamp = excluded.timestamp RETURNING url_id`,
      [url, Date.now(), objectType],
    );
    return Number(rows[0]?.url_id);
  };

  /** Returns an empty descriptor if no answer of this request is stored. */
  findUrl = async (url: string): Promise<UrlDescrip> => {
    const { rows } = await this.database.execute('findUrl', 'SELECT * FROM url WHERE url = ? AND timestamp > 0', [url]);
    const descriptor = new UrlDescrip();
    for (const row of rows) {
      readFields(descriptor, row, { id: 'url_id', url: 'url', timestamp: 'timestamp', objectType: 'obj_type' });
      descriptor.hasMore = row.has_more === 1;
      descriptor.aggregations = decodeJSON(textOf(row.aggregations));
    }
    return descriptor;
  };

  /** Returns the records of an answer in their order. With `countsAccess`, counts a use of the last one. */
  getObjectsFromUrl = async (urlId: number, countsAccess = false): Promise<readonly ObjectDescrip[]> => {
    const sql = `SELECT ${objectColumns} FROM record r JOIN object o ON o.obj_type = r.obj_type AND o.pri_key = r.pri_key
      WHERE r.url_id = ? AND ${isAccessible} AND ${isNotDeleted} ORDER BY r.seq_no`;
    const { rows } = await this.database.execute('getObjectsFromUrl', sql, [urlId]);
    const found = rows.map(toObjectDescrip);
    if (countsAccess && found.length > 0) await this.records.countUse(found.slice(-1));
    return found;
  };

  removeRecords = async (urlId: number): Promise<void> => {
    await this.database.execute('removeRecords', removalSql, [urlId]);
  };

  /** Stores an answer with records of one type. Set `merge` if they may lack attributes, like the records of lists. */
  storeObjects = (
    urlId: number,
    values: readonly RecordValues[],
    type: TypeDefinition,
    merge: boolean,
  ): Promise<void> => this.#replace('storeObjects', urlId, [toGroup(values, type)], merge);

  /** Stores items of a record's child collection, of a type such as "accounts.Note". */
  storeChildObjects = (
    urlId: number,
    values: readonly RecordValues[],
    childObjectType: string,
    primaryKey: string,
    parentKey: string,
  ): Promise<void> => {
    const page = toPage(values, childObjectType, primaryKey);
    for (const { descriptor } of page) descriptor.parentKey = String(parentKey);
    return this.#replace('storeChildObjects', urlId, [{ page }]);
  };

  /** Stores the results of the search service, which may have several types. */
  storeElasticObjects = (rows: readonly Row[], urlId: number, merge: boolean): Promise<void> => {
    const rowsByType = groupBy([...rows.entries()], ([, row]) => row.getDefinition().typeDefinition);
    const groups = [...rowsByType].map(([type, typeRows]) => ({
      type,
      page: typeRows.flatMap(([index, row]) => {
        const page = toPage([row.currentValues], type.resourceName, type.primaryKey, index + 1);
        for (const { descriptor } of page) descriptor.elasticPayload = row.elasticValues;
        return page;
      }),
    }));
    return this.#replace('storeElasticObjects', urlId, groups, merge);
  };

  /** Adds the records of one type to an answer with several types. To replace an answer, call `removeRecords` first. */
  storeGraphQLObjects = async (
    urlId: number,
    values: readonly RecordValues[],
    type: TypeDefinition,
    merge: boolean,
  ): Promise<void> => {
    const options = { merge, type, index: await IndexTable.of(type.resourceName) };
    await this.database.transaction('storeGraphQLObjects', (tx) =>
      this.#finishAnswer(tx, urlId, [this.#store(tx, urlId, toGroup(values, type).page, options)]),
    );
  };

  /** Stores how the records of a GraphQL answer were nested. */
  storeGraphQLNestedInfo = async (urlId: number, description: unknown): Promise<void> => {
    await this.database.transaction('storeGraphQLNestedInfo', (tx) =>
      this.#finishAnswer(tx, urlId, [storeNesting(tx, urlId, description)]),
    );
  };

  /** Replaces an answer with several types. Its records may lack attributes that only a record's details contain. */
  storeGraphQLAnswer = (
    urlId: number,
    groups: readonly { readonly type: TypeDefinition; readonly values: readonly RecordValues[] }[],
    nesting: unknown,
  ): Promise<void> => {
    const pages = groups.map(({ type, values }) => toGroup(values, type));
    return this.#replace('storeGraphQLAnswer', urlId, pages, true, (tx) => storeNesting(tx, urlId, nesting));
  };

  /** Returns null if there is none. */
  getGraphQLNestedInfo = async (urlId: number): Promise<unknown> => {
    const sql = 'SELECT data FROM url_nesting WHERE url_id = ?';
    const { rows } = await this.database.execute('getGraphQLNestedInfo', sql, [urlId]);
    return decodeJSON(textOf(rows[0]?.data));
  };

  /** Replaces an answer in one transaction, so that nobody reads half of it. */
  async #replace(
    operation: string,
    urlId: number,
    groups: readonly PageGroup[],
    merge?: boolean,
    storeMore?: (tx: SqlTransaction) => Promise<unknown>,
  ): Promise<void> {
    const pages = await Promise.all(
      groups.map(async ({ page, type }) => ({
        page,
        options: type ? { merge, mayBeOutdated: true, type, index: await IndexTable.of(type.resourceName) } : {},
      })),
    );
    await this.database.transaction(operation, (tx) =>
      this.#finishAnswer(tx, urlId, [
        tx.execute(removalSql, [urlId]),
        storeMore?.(tx),
        ...pages.map(({ page, options }) => this.#store(tx, urlId, page, options)),
      ]),
    );
  }

  async #store(tx: SqlTransaction, urlId: number, page: readonly PageRecord[], options: AddingOptions): Promise<void> {
    const descriptors = page.map(({ descriptor }) => descriptor);
    await this.records._addObjects(tx, descriptors, options);
    const positions = page.map(({ position, descriptor }) => [position, descriptor.primaryKey, descriptor.objectType]);
    await Promise.all([
      tx.execute(
        `INSERT INTO record (url_id, seq_no, pri_key, obj_type)
          SELECT ?, value ->> 0, value ->> 1, value ->> 2 FROM json_each(?)`,
        [urlId, JSON.stringify(positions)],
      ),
      countKeywords(tx, Constants.FIELD_JOBTITLE, newJobTitles(descriptors)),
    ]);
  }

  /**
   * Must run in the transaction that stores the records. Otherwise, the records of an earlier answer could be combined
   * with `hasMore` or the aggregations of a later one.
   */
  async #finishAnswer(tx: SqlTransaction, urlId: number, storing: readonly unknown[]): Promise<void> {
    const answer = this.#pendingAnswers.get(urlId);
    this.#pendingAnswers.delete(urlId);
    await Promise.all([
      ...storing,
      answer &&
        tx.execute('UPDATE url SET has_more = ?, aggregations = ?, obj_type = ? WHERE url_id = ?', [
          ...toAnswerColumns(answer),
          urlId,
        ]),
    ]);
    // Records with a later timestamp have changed since this answer.
    await tx.execute('UPDATE url SET timestamp = ? WHERE url_id = ?', [Date.now(), urlId]);
  }
}

const toAnswerColumns = ({ hasMore, aggregations, objectType }: UrlDescrip) => [
  Number(hasMore),
  encodeJSON(aggregations),
  objectType,
];

const removalSql = 'DELETE FROM record WHERE url_id = ?';

const storeNesting = (tx: SqlTransaction, urlId: number, description: unknown) =>
  tx.execute(...replace('url_nesting', { url_id: urlId, data: encodeJSON(description) }));

const toGroup = (values: readonly RecordValues[], type: TypeDefinition) => ({
  type,
  page: toPage(values, type.resourceName, type.primaryKey),
});

/** Leaves out records without a key, which can't be stored. The others keep their positions. */
export function toPage(
  values: readonly RecordValues[],
  objectType: string,
  keyName: string,
  firstPosition = 1,
): readonly PageRecord[] {
  return values.flatMap((payload, index) => {
    const key = payload[keyName];
    if (key === undefined || key === null || key === '') return [];
    const descriptor = Object.assign(new ObjectDescrip(), { objectType, primaryKey: String(key), payload });
    return [{ position: firstPosition + index, descriptor }];
  });
}

function newJobTitles(descriptors: readonly ObjectDescrip[]): readonly string[] {
  return descriptors.flatMap(({ objectType, isNew, payload }) => {
    const title = payload?.[Constants.FIELD_JOBTITLE];
    return objectType === 'contacts' && isNew && title ? [String(title)] : [];
  });
}
