/*
 * Stores the server's answers under keys derived from a numeric request id or a report's query id.
 * A page holds just the document keys of its records, which lie in documents of their own, so that
 * two pages can share one. A caller first gets an id from addUrl or getUrlId, then fills the page
 * with a store method; reading goes from the URL to the id, the entry and the records. The public
 * operations are arrow functions in fields because PersistenceManagerDocStore copies them with
 * Object.assign, which skips prototype methods, and they must keep their own `this`.
 */
import { Constants } from '../../constants/index.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { decodeJSON } from '../../util/json.ts';
import type { RecordValues } from '../../util/values.ts';
import { BIQueryRecord } from '../descriptors/biQueryRecord.ts';
import { encodeJSON } from '../descriptors/json.ts';
import { LOVDescrip } from '../descriptors/lovDescrip.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { UrlDescrip } from '../descriptors/urlDescrip.ts';
import type { PersistenceManager as Manager } from '../persistenceManager.ts';
import { toPage } from '../sql/pages.ts';
import type { AddingOptions } from '../sql/records.ts';
import { type Entries, idOf } from './entries.ts';
import { type DocumentRecords, recordKeyOf } from './records.ts';

/**
 * The field names are part of the stored data: if one is renamed, entries written before lack it.
 * clearTypes selects entries by obj_type, and clearOldUrls by timestamp.
 */
export interface UrlEntry {
  readonly url: string;
  readonly timestamp: number;
  readonly has_more: boolean;
  readonly aggregations: string;
  readonly url_id: number;
  readonly obj_type: string;
  /** Document keys of the records, in order. Null until records are stored for the first time. */
  readonly records: readonly string[] | null;
  /** How the records were nested, for answers of the GraphQL service. */
  readonly nesting?: unknown;
}

interface ListEntry {
  readonly timestamp: number;
  readonly data: unknown;
}

interface ReportEntry {
  readonly query_id: string | number;
  readonly data: string;
  readonly query: string;
  readonly type: string;
  readonly timestamp: number;
}

interface IncomingRecord {
  readonly descriptor: ObjectDescrip;
  readonly type?: TypeDefinition;
}

const toIncoming = (values: readonly RecordValues[], type: TypeDefinition): readonly IncomingRecord[] =>
  toPage(values, type.resourceName, type.primaryKey).map(({ descriptor }) => ({ descriptor, type }));

/** Cached answers of requests: pages of records, lists of values and reports. */
export class DocumentAnswers {
  /**
   * Both must share one Entries object, since #store calls _addObject inside a change of this
   * queue and relies on no other change running in between.
   */
  constructor(
    private readonly entries: Entries,
    private readonly records: DocumentRecords,
  ) {}

  /** Without `recordKeys`, the records of an earlier answer remain until new ones are stored. */
  addUrl = ({ url, hasMore, aggregations, objectType }: UrlDescrip, recordKeys?: readonly string[]): Promise<number> =>
    this.entries.change(async () => {
      // The id is derived from the URL, so the same request finds its entry again without an
      // index. 13 hex digits plus 1 give at most 2^52, which a number holds exactly.
      const id = idOf(url);
      const previousEntry = await this.#readUrl(id);
      // The spread keeps `nesting`, which isn't passed here. An empty `recordKeys` does replace
      // the earlier keys, because ?? falls through for null and undefined only.
      await this.entries.write<UrlEntry>(`url/${id}`, {
        ...previousEntry,
        url,
        timestamp: Date.now(),
        has_more: hasMore,
        aggregations: encodeJSON(aggregations),
        url_id: id,
        obj_type: objectType,
        records: recordKeys ?? previousEntry?.records ?? null,
      });
      return id;
    });

  /**
   * Creates the entry or renews an existing one: its records stay, while the timestamp becomes the
   * current time and hasMore and aggregations return to the descriptor's defaults.
   */
  getUrlId: Manager['getUrlId'] = (url, objectType) =>
    this.addUrl(Object.assign(new UrlDescrip(), { url, objectType }));

  findUrl: Manager['findUrl'] = async (url) => {
    const entry = await this.#readUrl(idOf(url));
    // Another URL could have the same hash, so the text is compared too. This also covers a
    // missing entry.
    if (entry?.url !== url) return new UrlDescrip();
    const { url_id: id, timestamp, has_more: hasMore, obj_type: objectType } = entry;
    const aggregations = decodeJSON(entry.aggregations);
    return Object.assign(new UrlDescrip(), { id, url, timestamp, hasMore, objectType, aggregations });
  };

  getObjectsFromUrl: Manager['getObjectsFromUrl'] = async (urlId) =>
    this.records.readAll((await this.#readUrl(urlId))?.records ?? []);

  storeObjects: Manager['storeObjects'] = (urlId, values, type, merge) =>
    this.#store(urlId, toIncoming(values, type), { merge, mayBeOutdated: true });

  storeChildObjects: Manager['storeChildObjects'] = (urlId, values, childType, keyName, parentKey) => {
    const page = toPage(values, childType, keyName);
    // getChildObjectsForParent compares with ===, so a parent key of 7 has to be stored as '7'.
    for (const { descriptor } of page) descriptor.parentKey = String(parentKey);
    return this.#store(urlId, page, { merge: false });
  };

  storeElasticObjects: Manager['storeElasticObjects'] = (rows, urlId, merge) => {
    // Rows may have different types, so each is converted with its own definition, and its search
    // values go only to the descriptors made from it.
    const page = rows.flatMap((row) => {
      const incoming = toIncoming([row.currentValues], row.getDefinition().typeDefinition);
      for (const { descriptor } of incoming) descriptor.elasticPayload = row.elasticValues;
      return incoming;
    });
    return this.#store(urlId, page, { merge, mayBeOutdated: true });
  };

  storeGraphQLAnswer: Manager['storeGraphQLAnswer'] = (urlId, groups, nesting) => {
    // The groups become one flat list in their order, and the nesting is written together with
    // that list. Merging keeps stored attributes that this answer lacks.
    const page = groups.flatMap(({ type, values }) => toIncoming(values, type));
    return this.#store(urlId, page, { merge: true, mayBeOutdated: true }, { nesting });
  };

  getGraphQLNestedInfo: Manager['getGraphQLNestedInfo'] = async (urlId) =>
    (await this.#readUrl(urlId))?.nesting ?? null;

  addLOV: Manager['addLOV'] = ({ urlId, data }) =>
    this.entries.change(() => this.entries.write<ListEntry>(`lov/${urlId}`, { timestamp: Date.now(), data }));

  getLOV: Manager['getLOV'] = async (urlId) => {
    const entry = await this.entries.read<ListEntry>(`lov/${urlId}`);
    // Object.assign skips undefined, so a missing entry leaves the descriptor with its defaults.
    return Object.assign(new LOVDescrip(), entry && { urlId, ...entry });
  };

  addBiData: Manager['addBiData'] = (record) => {
    const { queryId: query_id, type } = record;
    const entry = { query_id, data: record.dataAsString(), query: record.queryAsString(), type, timestamp: Date.now() };
    return this.entries.change(() => this.entries.write<ReportEntry>(`bi/${query_id}`, entry));
  };

  getBiData: Manager['getBiData'] = async ({ queryId }) => {
    const record = new BIQueryRecord();
    const entry = await this.entries.read<ReportEntry>(`bi/${queryId}`);
    if (!entry) return record;
    const { type, timestamp } = entry;
    // Catalogs don't expire here. Any other report counts as missing once its age reaches a full
    // day, though its document stays until it is overwritten or cleared.
    if (type !== Constants.BI_TYPE_CATALOG && Date.now() - timestamp >= Constants.MS_IN_A_DAY) return record;
    record.dataFromString(entry.data);
    record.queryFromString(entry.query);
    return Object.assign(record, { queryId, type, timestamp });
  };

  #readUrl(urlId: number): Promise<UrlEntry | undefined> {
    return this.entries.read(`url/${urlId}`);
  }

  /** Stores the page after its records, so that it never refers to a missing record. */
  #store(
    urlId: number,
    page: readonly IncomingRecord[],
    options: Pick<AddingOptions, 'merge' | 'mayBeOutdated'>,
    extraValues: Partial<UrlEntry> = {},
  ): Promise<void> {
    return this.entries.change(async () => {
      // Read inside the change, so that no addUrl can come between this and the write below. The
      // timestamp and has_more carry over as addUrl set them.
      const entry = await this.#readUrl(urlId);
      if (!entry) throw new Error(`There is no request with the id ${urlId}`);
      // Calls _addObject instead of addObject, which would queue a second change behind the one
      // waiting for it. If a record fails, the entry isn't written and keeps its former list.
      for (const { descriptor, type } of page) await this.records._addObject(descriptor, { ...options, type });
      const records = page.map(({ descriptor }) => recordKeyOf(descriptor));
      await this.entries.write<UrlEntry>(`url/${urlId}`, { ...entry, ...extraValues, records });
    });
  }
}
