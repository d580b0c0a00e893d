/*
 * Keeps responses in a persistence store and finds them again for later requests. Where the
 * endpoint has a shredder, the body is split into resources kept in stores of their own, and the
 * entry holds only an abstract with their names and keys, from which the body is put together
 * again. Lookups share one path, which uses a set of known keys first and searches the store
 * otherwise. The handler does the conversion and the work on resource stores; this class keeps
 * entries, known keys and the list of resource stores in step.
 */
import { RESPONSE_URL } from '../http/marks.ts';
import { isDamaged, requestFromJSON } from '../http/records.ts';
import { logger } from '../logger.ts';
import type { ShreddedData } from '../shredding/shredder.ts';
import { isObject } from '../store/paths.ts';
import type { PersistenceStore } from '../store/persistenceStore.ts';
import {
  type BodyAbstract,
  type CacheEntryValue,
  type DefaultCacheHandler,
  getVariant,
  toStoreKey,
} from './cacheHandler.ts';
import { getMatchedCacheKeys, type MatchOptions } from './cacheKeys.ts';

interface CacheEntry {
  readonly key: string;
  readonly value: CacheEntryValue;
}

/**
 * The indexed fields are the addresses that the handler's search criteria select by and the
 * creation time that they sort by.
 */
const storeOptions = { index: ['metadata.baseUrl', 'metadata.url', 'metadata.created'], skipMetadata: true };

/**
 * Also drops candidates whose value is missing, which happens when a known key has since been
 * removed from the store by another page.
 */
const isEntry = (record: unknown): record is CacheEntry => isObject(record) && isObject(record.value);

/**
 * Undefined has two meanings here: the body was never split, or its abstract can't be parsed.
 * Callers that have to tell them apart look at bodyAbstract itself.
 */
function readAbstract({ responseData: { bodyAbstract } }: CacheEntryValue): BodyAbstract | undefined {
  if (!bodyAbstract) return undefined;
  try {
    return JSON.parse(bodyAbstract);
  } catch {
    logger.error('error parsing json ', bodyAbstract);
    return undefined;
  }
}

function toAbstract(shredded: readonly ShreddedData[]): string {
  const abstract: BodyAbstract = shredded.map(({ name, keys, resourceType }) => {
    // JSON would turn an undefined key into null, and neither could be used to find the resource
    // again. Keys made of several parts stay arrays here and are joined only when the stores are
    // accessed.
    const definedKeys = keys.filter((key) => key !== undefined && key !== null);
    if (definedKeys.length < keys.length) logger.warn('should not have undefined key in the shredded data');
    return { name, keys: definedKeys, resourceType };
  });
  return JSON.stringify(abstract);
}

/** Stores responses, so that requests can be answered offline. None of its methods rejects. */
export class OfflineCache {
  #store: Promise<PersistenceStore> | undefined;
  /** Known keys of the store, by which most entries are found without searching the store. */
  readonly #keys = new Set<string>();

  constructor(
    readonly name: string,
    readonly storeName: string,
    readonly handler: DefaultCacheHandler,
  ) {
    if (!name) throw new TypeError('A name must be provided to create an OfflineCache!');
    if (!storeName) throw new TypeError('A persistence store must be provided to create an OfflineCache!');
  }

  getName(): string {
    return this.name;
  }

  /**
   * The promise is shared, so calls that arrive while the store is being opened wait for the same
   * one.
   */
  #openStore(): Promise<PersistenceStore> {
    const opened = this.#store ?? this.#readStore();
    this.#store = opened;
    // Forgets a failed attempt, so the next call tries again. The caller still gets the rejection,
    // because the original promise is returned, not the one made by catch.
    opened.catch(() => {
      this.#store = undefined;
    });
    return opened;
  }

  async #readStore(): Promise<PersistenceStore> {
    const store = await this.handler.stores.openStore(this.storeName, storeOptions);
    // The known keys are filled before the promise resolves, so whoever awaits the store can rely
    // on them.
    for (const key of await store.keys()) this.#keys.add(String(key));
    return store;
  }

  /** Opens the list of stores that contain resources of this cache. */
  #openShreddedNames(): Promise<PersistenceStore> {
    return this.handler.stores.openStore(`${this.storeName}_OPT_INT_SHRED_STORE_NAMES_`, storeOptions);
  }

  /**
   * Returns the oldest entry first. Searches the store unless exactly one entry is found by its key: several entries
   * have to be sorted, and if there is none, another page may have added one.
   */
  async #findEntries(request: Request, options: MatchOptions): Promise<CacheEntry[]> {
    const store = await this.#openStore();
    // Without loaded keys nothing would match here, which is why the store is awaited first.
    const keys = getMatchedCacheKeys(request, options, [...this.#keys]);
    const candidates = await Promise.all(keys.map(async (key) => ({ key, value: await store.findByKey(key) })));
    const knownEntries = candidates.filter(isEntry);
    const criteria = this.handler.constructSearchCriteria(request, options);
    const entries =
      knownEntries.length === 1
        ? knownEntries
        : (await store.find({ ...criteria, fields: ['key', 'value'] })).filter(isEntry);
    const undamagedEntries = entries.filter(({ value }) => !isDamaged(value.responseData));
    // Keys leave out secret headers, and a search ignores headers altogether, so entries found
    // either way go through the Vary test unless the caller turns it off.
    if (options.ignoreVary) return undamagedEntries;
    const areHeadersEqual = await Promise.all(
      undamagedEntries.map(({ value }) => this.handler.varyTest.matches(getVariant(value), request)),
    );
    // The comparisons are asynchronous, which filter can't wait for, so their results are
    // collected first and looked up by index.
    return undamagedEntries.filter((_, index) => areHeadersEqual[index]);
  }

  /** Returns undefined if the response's resources were deleted or replaced. */
  async #toResponse(
    request: Request,
    { value }: CacheEntry,
    { ignoreBody }: MatchOptions,
  ): Promise<Response | undefined> {
    // With ignoreBody the stored response is returned as it is, and the resource stores aren't
    // read.
    const abstract = ignoreBody ? undefined : readAbstract(value);
    const response = await this.handler.constructResponse(value.responseData);
    if (request.url && !response.headers.has(RESPONSE_URL)) response.headers.set(RESPONSE_URL, request.url);
    return abstract ? this.handler.fillResponseBodyWithShreddedData(request, abstract, response) : response;
  }

  /** Returns the latest matching response. */
  async match(request: Request, options: MatchOptions = {}): Promise<Response | undefined> {
    try {
      // Entries are sorted from oldest to newest, so the last is the latest. If its body can't be
      // restored, the result is undefined; older entries aren't tried.
      const entry = (await this.#findEntries(request, options)).at(-1);
      return entry && (await this.#toResponse(request, entry, options));
    } catch (error) {
      logger.error(`error finding match for request with url: ${request.url}`, error);
      return undefined;
    }
  }

  /** Undefined if there are none. */
  async matchAll(request: Request, options: MatchOptions = {}): Promise<Response[] | undefined> {
    try {
      const entries = await this.#findEntries(request, options);
      const responses = await Promise.all(entries.map((entry) => this.#toResponse(request, entry, options)));
      const found = responses.filter((response) => response !== undefined);
      return found.length > 0 ? found : undefined;
    } catch (error) {
      logger.error(`error finding all matches for request with url: ${request.url}`, error);
      return undefined;
    }
  }

  /**
   * Finds the entry that match would use, but tells only its key and what the body consists of,
   * without restoring the response.
   */
  async _internalMatch(request: Request, options: MatchOptions = {}) {
    try {
      const entry = (await this.#findEntries(request, options)).at(-1);
      if (!entry) return undefined;
      const { bodyAbstract } = entry.value.responseData;
      const abstract = readAbstract(entry.value);
      // The body was split, but its abstract is unreadable, so the entry is treated as not found
      // instead of being reported as unknown.
      if (bodyAbstract && !abstract) return undefined;
      // One abstract element of type single gives "single". Several elements, or one of another
      // type, give "collection".
      const isSingle = abstract?.length === 1 && abstract[0]?.resourceType === 'single';
      return { key: entry.key, resourceType: abstract ? (isSingle ? 'single' : 'collection') : 'unknown' } as const;
    } catch (error) {
      logger.error('error finding match internal', error);
      return undefined;
    }
  }

  async put(request: Request, response: Response): Promise<void> {
    try {
      const store = await this.#openStore();
      const { key, metadata, value } = await this.handler.constructRequestResponseCacheData(request, response);
      if (this.handler.hasShredder(request)) {
        const shredded = await this.handler.shredResponse(request, response);
        // The shredder returned nothing, so nothing is written, and an earlier entry with the same
        // key stays.
        if (!shredded) return;
        const responseData = { ...value.responseData, bodyAbstract: toAbstract(shredded) };
        // The names are saved before any resource is written. If a later write fails, clear() can
        // still find the stores that were touched.
        await this.#rememberStores(shredded);
        await Promise.all([
          store.upsert(key, metadata, { ...value, responseData }),
          this.handler.cacheShreddedData(shredded, metadata),
        ]);
      } else await store.upsert(key, metadata, value);
      // Reached only after the writes succeeded, so a failed one doesn't add a key without an
      // entry.
      this.#keys.add(key);
    } catch (error) {
      logger.error(`error in cache.put() for Request with url: ${request.url}`, error);
    }
  }

  async #rememberStores(shredded: readonly ShreddedData[]): Promise<void> {
    const names = await this.#openShreddedNames();
    // Using the name as the key keeps one row for a store, however often responses are put into
    // it.
    await names.upsertAll(shredded.map(({ name }) => ({ key: name, value: name })));
  }

  /** With `ignoreBody`, the resources stay for other responses. Returns whether there was anything to remove. */
  async delete(request: Request | undefined, options: MatchOptions = {}): Promise<boolean> {
    if (!request) {
      logger.warn('delete() request is a required parameter. To clear the cache, please call clear()');
      return false;
    }
    try {
      const store = await this.#openStore();
      const entries = await this.#findEntries(request, options);
      for (const { key, value } of entries) {
        // The key is forgotten before the entry is removed, so a lookup in between doesn't start
        // from a key that is about to vanish.
        this.#keys.delete(key);
        await store.removeByKey(key);
        const abstract = options.ignoreBody ? undefined : readAbstract(value);
        // Other responses may refer to the same resources. They lose these rows as well.
        if (abstract) await this.handler.deleteShreddedData(abstract);
      }
      return entries.length > 0;
    } catch (error) {
      logger.error(`error occurred delete() for Request with url: ${request.url}`, error);
      return false;
    }
  }

  /** Removes a resource whose current content is unknown, and all responses that contain it. */
  async deleteResource(storeName: string, resourceKey: string): Promise<void> {
    try {
      const store = await this.#openStore();
      // Abstracts are stored as text inside the entries, so there is no index to search by, and
      // the whole store has to be read.
      const entries = (await store.find({ fields: ['key', 'value'] })).filter(isEntry);
      // Keys are compared as text after conversion: the number 7 equals "7", and the parts "a" and
      // 7 equal "a,7".
      const hasResource = ({ name, keys }: BodyAbstract[number]) =>
        name === storeName && keys.some((key) => String(toStoreKey(key)) === resourceKey);
      for (const { key, value } of entries) {
        if (!readAbstract(value)?.some(hasResource)) continue;
        this.#keys.delete(key);
        await store.removeByKey(key);
      }
      // Runs even if no response contained the resource. Entries go first, so if this step fails,
      // no remaining response refers to the outdated row.
      await (await this.handler.stores.openStore(storeName)).removeByKey(resourceKey);
    } catch (error) {
      logger.error(`Failed to remove a resource from ${storeName}`, error);
    }
  }

  /** Returns the requests whose responses are stored. */
  async keys(request?: Request, options: MatchOptions = {}): Promise<Request[]> {
    try {
      const store = await this.#openStore();
      const entries = request
        ? await this.#findEntries(request, options)
        : (await store.find({ fields: ['key', 'value'] })).filter(isEntry);
      return await Promise.all(entries.map(({ value }) => requestFromJSON(value.requestData)));
    } catch (error) {
      logger.error('keys() error', error);
      return [];
    }
  }

  /** Also removes the resources of the responses. */
  async clear(): Promise<true | undefined> {
    try {
      // Opening the store also loads its known keys, so it has to finish before the set is emptied
      // below.
      const [store, names] = await Promise.all([this.#openStore(), this.#openShreddedNames()]);
      const shredded = await names.keys();
      await Promise.all([store.delete(), ...shredded.map((name) => this.handler.stores.deleteStore(String(name)))]);
      // The list of names goes last. If deleting a store fails, the list is still there and
      // clear() can be repeated.
      await names.delete();
      this.#keys.clear();
      return true;
    } catch (error) {
      logger.error('clear() error', error);
      return undefined;
    }
  }
}
