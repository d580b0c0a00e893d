import { buildEndpointKey, RESPONSE_URL, withoutFragment, withoutQuery } from '../http/marks.ts';
import {
  type RequestRecord,
  type ResponseRecord,
  requestToJSON,
  responseFromJSON,
  responseToJSON,
} from '../http/records.ts';
import type { ShreddedData, Shredder, Unshredder } from '../shredding/shredder.ts';
import { isObject } from '../store/paths.ts';
import type { FindExpression, RecordMetadata, StoreKey, UpsertRow } from '../store/persistenceStore.ts';
import type { PersistenceStoreManager } from '../store/storeManager.ts';
import { findUnsentKeys } from '../sync/changes.ts';
import { getCacheKey, type MatchOptions } from './cacheKeys.ts';
import type { QueryHandler } from './queryHandlers.ts';
import { getResourceVariant, type Variant, VaryTest } from './varyTest.ts';

/** Options for caching the responses of an endpoint. */
export interface EndpointOptions {
  readonly jsonProcessor?: { readonly shredder?: Shredder; readonly unshredder?: Unshredder } | undefined;
  readonly queryHandler?: QueryHandler | undefined;
}

export interface RequestMetadata extends RecordMetadata {
  readonly url: string;
  readonly baseUrl: string;
  readonly method: string;
  readonly created: string;
}

export interface CacheEntryValue {
  readonly requestData: RequestRecord;
  readonly responseData: ResponseRecord;
  /** Digests of secret headers by name, if the response depends on them. */
  readonly secretDigests?: Readonly<Record<string, string>>;
}

export const getVariant = ({ requestData, responseData, secretDigests }: CacheEntryValue): Variant => ({
  vary: responseData.headers.vary,
  headers: requestData.headers,
  secretDigests,
});

/** The resources that a response body was split into. */
export type BodyAbstract = readonly Pick<ShreddedData, 'name' | 'keys' | 'resourceType'>[];

/** Rows of one store. */
export interface ShreddedRows {
  readonly storeName: string;
  readonly rows: readonly UpsertRow[];
}

/**
 * Converts the key of a resource to the format of the stores. If it consists of several attributes, they are joined to
 * one text.
 */
export const toStoreKey = (key: unknown): StoreKey | undefined => {
  if (typeof key === 'number' || (typeof key === 'string' && key !== '')) return key;
  return Array.isArray(key) && key.some((part) => part !== undefined) ? key.join(',') : undefined;
};

/** Leaves out resources without a key, because they couldn't be found again. */
export const toRows = ({ name: storeName, keys, data }: ShreddedData): ShreddedRows => ({
  storeName,
  rows: keys.flatMap((key, index) => {
    const id = toStoreKey(key);
    return id === undefined ? [] : [{ key: id, value: data[index] }];
  }),
});

/** Connects cached data with the endpoint that it came from. */
export class DefaultCacheHandler {
  readonly varyTest = new VaryTest();
  readonly #endpoints = new Map<string, EndpointOptions[]>();
  #lastTime = 0;
  #sameTimeCount = 0;

  constructor(readonly stores: PersistenceStoreManager) {}

  registerEndpointOptions(key: string, options: EndpointOptions): void {
    this.#endpoints.set(key, [...(this.#endpoints.get(key) ?? []), options]);
  }

  /** Removes the options of one request. Other requests to the endpoint may still be running, and keep theirs. */
  unregisterEndpointOptions(key: string): void {
    const [, ...others] = this.#endpoints.get(key) ?? [];
    if (others.length > 0) this.#endpoints.set(key, others);
    else this.#endpoints.delete(key);
  }

  #optionsOf(url: string): EndpointOptions | undefined {
    return this.#endpoints.get(buildEndpointKey({ url }))?.at(-1);
  }

  #shredderOf({ url, method }: Request): Shredder | undefined {
    // The response to a HEAD request has no body to split.
    return method === 'HEAD' ? undefined : this.#optionsOf(url)?.jsonProcessor?.shredder;
  }

  hasShredder(request: Request): boolean {
    return this.#shredderOf(request) !== undefined;
  }

  async shredResponse(request: Request, response: Response): Promise<readonly ShreddedData[] | undefined> {
    return this.#shredderOf(request)?.(response);
  }

  async constructShreddedData(request: Request, response: Response): Promise<readonly ShreddedRows[] | undefined> {
    return (await this.shredResponse(request, response))?.map(toRows);
  }

  /** Returns a unique text. Later texts sort after earlier ones, even if the clock is set back. */
  #createTimestamp(): string {
    const now = Math.max(Date.now(), this.#lastTime);
    this.#sameTimeCount = now === this.#lastTime ? this.#sameTimeCount + 1 : 0;
    this.#lastTime = now;
    const random = Math.floor(Math.random() * 0x10000).toString(16);
    return `${String(now).padStart(15, '0')}-${String(this.#sameTimeCount).padStart(5, '0')}-${random.padStart(4, '0')}`;
  }

  constructMetadata({ url, method }: Request): RequestMetadata {
    return { url: withoutFragment(url), baseUrl: withoutQuery(url), method, created: this.#createTimestamp() };
  }

  async constructRequestResponseCacheData(request: Request, response: Response) {
    const excludeBody = this.hasShredder(request);
    const [requestData, responseData, secretDigests] = await Promise.all([
      requestToJSON(request),
      responseToJSON(response, { excludeBody }),
      this.varyTest.digestSecrets(request, response),
    ]);
    const value: CacheEntryValue = { requestData, responseData, secretDigests };
    const metadata = { ...this.constructMetadata(request), variant: getResourceVariant(getVariant(value)) };
    return { key: getCacheKey(request, response), metadata, value };
  }

  constructResponse(record: ResponseRecord): Promise<Response> {
    return responseFromJSON(record);
  }

  /**
   * Whether the response contains all rows of the endpoint. Stored rows that aren't in a complete response no longer
   * exist on the server.
   */
  #isComplete({ url, baseUrl, method }: RequestMetadata, shredded: readonly ShreddedData[]): boolean {
    const isCollection = shredded.every(({ resourceType, isPart }) => resourceType === 'collection' && !isPart);
    if (method !== 'GET' || shredded.length === 0 || !isCollection) return false;
    if (url === baseUrl) return true;
    const query = this.#optionsOf(url)?.queryHandler?.normalizeQueryParameter(url);
    if (!query || query.searchCriteria || query.offset !== 0) return false;
    return query.limit < 0 || query.limit > (shredded[0]?.keys.length ?? 0);
  }

  async cacheShreddedData(shredded: readonly ShreddedData[], metadata: RequestMetadata): Promise<void> {
    const { variant } = metadata;
    const batches = await Promise.all(
      shredded.map(toRows).map(async ({ storeName, rows }) => {
        const unsentKeys = await findUnsentKeys(this.stores, storeName);
        const replacedRows = rows.filter(({ key }) => !unsentKeys.includes(String(key)));
        return { storeName, rows: replacedRows, keptKeys: [...rows.map(({ key }) => key), ...unsentKeys] };
      }),
    );
    await Promise.all(
      batches.map(async ({ storeName, rows }) => {
        if (rows.length === 0) return;
        const store = await this.stores.openStore(storeName);
        await store.upsertAll(variant ? rows.map((row) => ({ ...row, metadata: { variant } })) : rows);
      }),
    );
    if (!this.#isComplete(metadata, shredded)) return;
    await Promise.all(
      batches.map(async ({ storeName, keptKeys }) => {
        const store = await this.stores.openStore(storeName);
        await store.delete({ selector: { key: { $nin: keptKeys } } });
      }),
    );
  }

  async deleteShreddedData(abstract: BodyAbstract): Promise<void> {
    for (const { name, keys } of abstract) {
      const store = await this.stores.openStore(name);
      await Promise.all(keys.map((key) => store.removeByKey(toStoreKey(key) ?? '')));
    }
  }

  constructSearchCriteria(request: Request, options: MatchOptions = {}): FindExpression {
    const { url, method } = request;
    const address = options.ignoreSearch
      ? { 'metadata.baseUrl': withoutQuery(url) }
      : { 'metadata.url': withoutFragment(url) };
    const selector = { ...address, ...(!options.ignoreMethod && { 'metadata.method': method }) };
    return { selector, sort: ['metadata.created'] };
  }

  /**
   * Returns the rows of a store in the order of the keys. Leaves out deleted rows. Undefined if a row has been replaced
   * by the response to a request with other relevant headers.
   */
  async #readRows(name: string, keys: readonly unknown[], request: Request): Promise<readonly unknown[] | undefined> {
    if (keys.length === 0) return [];
    const store = await this.stores.openStore(name);
    const storeKeys = keys.map((key) => toStoreKey(key) ?? '');
    const storedRows = await store.find({
      selector: { key: { $in: storeKeys } },
      fields: ['key', 'value', 'metadata'],
    });
    if (!(await this.varyTest.matchesAll(storedRows, request))) return undefined;
    const values = new Map(storedRows.flatMap((row) => (isObject(row) ? [[String(row.key), row.value] as const] : [])));
    return storeKeys.flatMap((key) => (values.has(String(key)) ? [values.get(String(key))] : []));
  }

  /** Undefined if the body can't be restored, for example because its only resource was deleted. */
  async fillResponseBodyWithShreddedData(
    request: Request,
    abstract: BodyAbstract,
    response: Response,
  ): Promise<Response | undefined> {
    if (request.url && !response.headers.has(RESPONSE_URL)) response.headers.set(RESPONSE_URL, request.url);
    const [only, ...more] = abstract;
    const isSingle = only?.resourceType === 'single' && more.length === 0;
    if (isSingle) {
      response.headers.set('x-corvane-zolrq-resource-type', 'single');
    }
    const processor = this.#optionsOf(request.url)?.jsonProcessor;
    if (!processor?.shredder || !processor.unshredder || abstract.length === 0) return response;
    const filled = await Promise.all(
      abstract.map(async (element) => {
        const data = await this.#readRows(element.name, element.keys, request);
        return data && { ...element, data };
      }),
    );
    const elements = filled.filter((element) => element !== undefined);
    const isDeleted = isSingle && only.keys.length > 0 && elements[0]?.data.length === 0;
    return elements.length < abstract.length || isDeleted ? undefined : processor.unshredder(elements, response);
  }
}
