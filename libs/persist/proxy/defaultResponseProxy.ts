import type { DefaultCacheHandler, EndpointOptions, ShreddedRows } from '../cache/cacheHandler.ts';
import type { NormalizedQuery } from '../cache/queryHandlers.ts';
import { buildEndpointKey, isCachedResponse, isReplayRequest, withoutQuery } from '../http/marks.ts';
import { logger } from '../logger.ts';
import { type PersistenceManager, persistenceManager } from '../manager/persistenceManager.ts';
import type { FetchEventLike } from '../manager/registration.ts';
import { getValue } from '../store/paths.ts';
import type { PersistenceStore } from '../store/persistenceStore.ts';
import { applyChanges, findUnsentKeys, type UndoRedoRecord, type UndoRedoRow } from '../sync/changes.ts';
import { answerDelete, answerPatch, describeChange, echo, getResourceKey, withoutOwnETags } from './offlineAnswers.ts';
import {
  type CacheStrategy,
  type FetchStrategy,
  getCacheIfOfflineStrategy,
  getHttpCacheHeaderStrategy,
} from './strategies.ts';

/** Methods that change an existing resource, so their order matters. New resources don't depend on each other. */
const orderedMethods = ['PUT', 'PATCH', 'DELETE'];

const dependsOnOrder = ({ method }: Request): boolean => orderedMethods.includes(method);

/** Runs changes of the same resource one after another, across all pages of the site. */
function runInOrder(request: Request, work: () => Promise<Response>): Promise<Response> {
  // Browsers provide locks only on secure pages.
  if (!dependsOnOrder(request) || !globalThis.navigator?.locks) return work();
  return navigator.locks.request(`persist-write ${withoutQuery(request.url)}`, { signal: request.signal }, work);
}

export type RequestHandler = (this: DefaultResponseProxy, request: Request) => Promise<Response>;

type HandlerName =
  'handleGet' | 'handlePost' | 'handlePut' | 'handlePatch' | 'handleDelete' | 'handleHead' | 'handleOptions';

export interface ProxyOptions extends EndpointOptions {
  readonly fetchStrategy?: FetchStrategy;
  readonly cacheStrategy?: CacheStrategy;
  /** Handlers that replace the proxy's own. */
  readonly requestHandlerOverride?: Readonly<Partial<Record<HandlerName, RequestHandler | null>>>;
}

const handlerNames: Readonly<Record<string, HandlerName>> = {
  GET: 'handleGet',
  POST: 'handlePost',
  PUT: 'handlePut',
  PATCH: 'handlePatch',
  DELETE: 'handleDelete',
  HEAD: 'handleHead',
  OPTIONS: 'handleOptions',
};

/**
 * Status of a server that can't be reached or is temporarily unavailable. Answers with any other status reach the
 * caller.
 */
const UNAVAILABLE = 503;

/** Status codes for resources that no longer exist. */
const GONE = [404, 410];

const isRead = ({ method }: Request) => method === 'GET' || method === 'HEAD';

/**
 * Returns the addresses whose stored responses a write makes invalid: the resource's own, its collection, and those in
 * the response's headers.
 */
function getAddressesOfWrite({ url }: Request, { headers }: Response): readonly string[] {
  const collection = withoutQuery(url).replace(/\/[^/]*\/?$/, '');
  const reported = ['location', 'content-location'].flatMap((name) => {
    const address = headers.get(name);
    return address && URL.canParse(address, url) ? [new URL(address, url).href] : [];
  });
  const { origin } = new URL(url);
  return [withoutQuery(url), collection, ...reported].filter((address) => address.startsWith(`${origin}/`));
}

/** Finds an address whatever the query and the headers of the request were. */
const anyRequest = { ignoreSearch: true, ignoreMethod: true, ignoreVary: true, ignoreBody: true };

/** Answers the requests to some endpoints, from the network or from stored data. */
export class DefaultResponseProxy {
  readonly #fetch: FetchStrategy;
  readonly #cache: CacheStrategy;

  constructor(
    readonly options: ProxyOptions = {},
    readonly manager: PersistenceManager = persistenceManager,
  ) {
    this.#fetch = options.fetchStrategy ?? getCacheIfOfflineStrategy();
    this.#cache = options.cacheStrategy ?? getHttpCacheHeaderStrategy();
  }

  get #handler(): DefaultCacheHandler {
    return this.manager.handler;
  }

  /** Returns a listener for a registration: `registration.addEventListener('fetch', proxy.getFetchEventListener())`. */
  getFetchEventListener() {
    return (event: FetchEventLike) => {
      // If another listener has already answered, processing the request could send a write twice.
      if (!event.isAnswered) event.respondWith(this.processRequest(event.request));
    };
  }

  async processRequest(request: Request): Promise<Response> {
    const name = handlerNames[request.method];
    if (!name) throw new TypeError(`No handler for the method ${request.method}`);
    const key = buildEndpointKey(request);
    this.#handler.registerEndpointOptions(key, this.options);
    try {
      return await this.#process(request, name);
    } finally {
      this.#handler.unregisterEndpointOptions(key);
    }
  }

  async #process(request: Request, name: HandlerName): Promise<Response> {
    const override = this.options.requestHandlerOverride?.[name];
    if (isReplayRequest(request))
      return this.#storeAnswer(request.clone(), await this.handleSyncReplay(request), 'replay');
    const requestCopy = request.clone();
    const answer = async () => {
      let response: Response;
      try {
        response = await (override ?? this[name]).call(this, request);
      } catch (error) {
        // A request that the caller has canceled must not be sent later.
        if (!requestCopy.signal.aborted)
          await this.#queue(requestCopy).catch((cause) => logger.error('Failed to queue a request', cause));
        throw error;
      }
      return this.#storeAnswer(requestCopy, response, isCachedResponse(response) ? 'device' : 'server');
    };
    return override ? answer() : runInOrder(requestCopy, answer);
  }

  #queue(request: Request, undoRedoDataArray?: readonly UndoRedoRecord[]): Promise<void> {
    return this.manager.getSyncManager().insertRequest(request.clone(), undoRedoDataArray && { undoRedoDataArray });
  }

  /** Stores an answer. If the answer came from the device, queues the request for the server. */
  async #storeAnswer(request: Request, response: Response, source: 'server' | 'device' | 'replay'): Promise<Response> {
    const isFromDevice = source === 'device';
    if (!response.ok) {
      if (isRead(request) && GONE.includes(response.status)) await this.#forget(request);
      return response;
    }
    if (isRead(request)) {
      if (isFromDevice && !this.manager.isOnline()) {
        await this.#queue(request).catch((error) => logger.error(`Failed to queue a read of ${request.url}`, error));
      }
      return this.#cache(request, response, this.manager).catch((error) => {
        logger.error(`Failed to store the response of ${request.url}`, error);
        return response;
      });
    }
    // An error here must not make the request fail, or the caller might send a completed write again.
    const changes = await this.#findChanges(request, response).catch((error) => {
      logger.error(`Failed to read the response of ${request.url}`, error);
      return [];
    });
    // Queued first, so that the device never shows a change that won't reach the server.
    if (isFromDevice) await this.#queue(request, changes.filter(canUndo));
    await this.#applyAnswer(changes, source === 'replay').catch((error) =>
      logger.error(`Failed to store the response of ${request.url}`, error),
    );
    const isContentKnown = changes.some(({ undoRedoData }) => undoRedoData.length > 0);
    // Stored lists lack a new resource, even if the device knows its content.
    if (!isContentKnown || request.method === 'POST') await this.#invalidate(request, response, isFromDevice);
    return response;
  }

  /** Stores the changes. With `isReplay`, leaves out rows that a later queued request has changed again. */
  async #applyAnswer(changes: readonly UndoRedoRecord[], isReplay: boolean): Promise<void> {
    const { stores } = this.manager;
    const findLatest = async (change: UndoRedoRecord): Promise<UndoRedoRecord> => {
      const keys = await findUnsentKeys(stores, change.storeName);
      const isLatest = ({ key }: UndoRedoRow) => keys.filter((each) => each === String(key)).length < 2;
      return { ...change, undoRedoData: change.undoRedoData.filter(isLatest) };
    };
    await applyChanges(stores, isReplay ? await Promise.all(changes.map(findLatest)) : changes, 'redo');
  }

  /** Removes stored responses that may contain old data after a write. Never rejects. */
  async #invalidate(request: Request, response: Response, isFromDevice: boolean): Promise<void> {
    const cache = this.manager.getCache();
    const isNew = request.method === 'POST';
    // Offline users need their lists, even if one resource in them is old or missing.
    if (isNew && isFromDevice) return;
    const storeName = isNew || isFromDevice ? undefined : await this.#findStoreName();
    if (storeName) await cache?.deleteResource(storeName, getResourceKey(request.url));
    const addresses = getAddressesOfWrite(request, response);
    for (const address of storeName || isFromDevice ? addresses.slice(0, 1) : addresses) {
      await cache?.delete(new Request(address), anyRequest);
    }
  }

  /** Returns the name of the store that contains the resources of this endpoint. */
  async #findStoreName(): Promise<string | undefined> {
    return (await this.#shredder?.(new Response('[]')))?.[0]?.name;
  }

  /** Removes a resource that the server doesn't have, unless the user has made changes to it that weren't sent yet. */
  async #forget(request: Request): Promise<void> {
    try {
      const { stores } = this.manager;
      const cache = this.manager.getCache();
      const name = await this.#findStoreName();
      const key = getResourceKey(request.url);
      const unsentKeys = name ? await findUnsentKeys(stores, name) : [];
      // Files have their URL as their key.
      if (unsentKeys.includes(key) || unsentKeys.includes(request.url)) return;
      const [, collection = ''] = getAddressesOfWrite(request, new Response());
      // An address of another kind of resource may end with the same key. So the stored resource is removed only if the
      // collection in the address was cached.
      const isFromCollection = await cache?._internalMatch(new Request(collection), anyRequest);
      if (name && isFromCollection) await (await stores.openStore(name)).removeByKey(key);
      // The resources of a list may still exist.
      const isList = (await cache?._internalMatch(request))?.resourceType === 'collection';
      await cache?.delete(request, { ignoreBody: isList });
    } catch (error) {
      logger.error(`Failed to remove the stored response of ${request.url}`, error);
    }
  }

  async #findChanges(request: Request, response: Response): Promise<readonly UndoRedoRecord[]> {
    let shredded = await this.#handler.constructShreddedData(request, response);
    const isChange = request.method === 'PUT' || request.method === 'PATCH';
    if (isChange && shredded?.every(({ rows }) => rows.length === 0)) {
      const content = await describeChange(request, this.#shredder, this.manager.stores);
      if (content) shredded = await this.#handler.constructShreddedData(request, content);
    }
    const written = await Promise.all((shredded ?? []).map((rows) => withSentFile(request, rows)));
    return Promise.all(written.map((rows) => this.#findChange(request, rows)));
  }

  async #findChange(request: Request, { storeName, rows }: ShreddedRows): Promise<UndoRedoRecord> {
    const store = await this.manager.stores.openStore(storeName);
    if (request.method === 'DELETE') {
      const key = rows[0]?.key ?? getResourceKey(request.url);
      return { storeName, operation: 'remove', undoRedoData: [await readChange(store, key, null)] };
    }
    const undoRedoData = await Promise.all(rows.map(({ key, value }) => readChange(store, key, value)));
    return { storeName, operation: 'upsert', undoRedoData };
  }

  /**
   * Whether an earlier change of the resource is still queued. If this request were sent first, the earlier change
   * would overwrite it later.
   */
  async #hasEarlierChange(request: Request): Promise<boolean> {
    return dependsOnOrder(request) && this.manager.getSyncManager().log.hasChangeOf(request.url);
  }

  /** Sends a write. If the server can't be reached, returns the result of `answer` instead. */
  async #write(request: Request, answer: () => Promise<Response>): Promise<Response> {
    if (!this.manager.isOnline() || (await this.#hasEarlierChange(request))) return answer();
    try {
      const response = await this.manager.browserFetch(request.clone());
      return response.status === UNAVAILABLE ? await answer() : response;
    } catch (error) {
      if (request.signal.aborted) throw error;
      return answer();
    }
  }

  get #shredder() {
    return this.options.jsonProcessor?.shredder;
  }

  async handleGet(request: Request): Promise<Response> {
    const response = await this.#fetch(request, this.manager);
    return response.status === UNAVAILABLE ? ((await this.#search(request)) ?? response) : response;
  }

  handleHead(request: Request): Promise<Response> {
    return this.#fetch(request, this.manager);
  }

  handleOptions(request: Request): Promise<Response> {
    return this.manager.browserFetch(request);
  }

  handlePost(request: Request): Promise<Response> {
    return this.#write(request, () => echo(request));
  }

  handlePut(request: Request): Promise<Response> {
    return this.#write(request, () => echo(request));
  }

  handlePatch(request: Request): Promise<Response> {
    return this.#write(request, () => answerPatch(request, this.#shredder, this.manager.stores));
  }

  handleDelete(request: Request): Promise<Response> {
    return this.#write(request, () => answerDelete(request, this.#shredder, this.manager.stores));
  }

  async handleSyncReplay(request: Request): Promise<Response> {
    const response = await this.manager.browserFetch(withoutOwnETags(request));
    // The resource may already be deleted, because the answer to an earlier attempt was lost.
    const isAlreadyDeleted = request.method === 'DELETE' && (response.status === 404 || response.status === 410);
    return isAlreadyDeleted ? new Response(null, { status: 204 }) : response;
  }

  /** Searches the resources that were stored with other responses. */
  async #search(request: Request): Promise<Response | undefined> {
    const { jsonProcessor, queryHandler } = this.options;
    const query = queryHandler?.normalizeQueryParameter(request.url);
    if (query?.isUnsupported) return undefined;
    const [element] = (await jsonProcessor?.shredder?.(new Response('[]'))) ?? [];
    if (!query?.searchCriteria || !element || !jsonProcessor?.unshredder) return undefined;
    const store = await this.manager.stores.openStore(element.name);
    const found = await findPage(store, query);
    if (!(await this.#handler.varyTest.matchesAll(found, request))) return undefined;
    const data = found.map((record) => getValue('value', record));
    // Without the whole collection, the device can't know that nothing matches.
    const collection = new Request(withoutQuery(request.url), { headers: request.headers });
    if (data.length === 0 && !(await this.manager.getCache()?._internalMatch(collection))) return undefined;
    const headers = { 'content-type': 'application/json' };
    return jsonProcessor.unshredder([{ ...element, resourceType: 'collection', data }], new Response('', { headers }));
  }
}

/**
 * The answer to an upload is never the file itself. Stores the sent file instead, but only if it was the whole body of
 * a PUT.
 */
async function withSentFile(request: Request, { storeName, rows }: ShreddedRows): Promise<ShreddedRows> {
  if (request.method === 'DELETE' || !rows.some(({ value }) => value instanceof Blob)) return { storeName, rows };
  const isForm = /^multipart\//i.test(request.headers.get('content-type') ?? '');
  if (request.method !== 'PUT' || isForm) return { storeName, rows: [] };
  const value = await request.clone().blob();
  return { storeName, rows: rows.map((row) => ({ ...row, value })) };
}

/** If the removed resource wasn't stored, there is nothing to undo. */
const canUndo = ({ operation, undoRedoData }: UndoRedoRecord) =>
  undoRedoData.some(({ undo }) => operation === 'upsert' || undo !== undefined);

async function readChange(store: PersistenceStore, key: UndoRedoRow['key'], redo: unknown): Promise<UndoRedoRow> {
  const undo = await store.findByKey(key).catch(() => null);
  return { key, undo, redo };
}

async function findPage(store: PersistenceStore, { searchCriteria, sort, offset, limit }: NormalizedQuery) {
  const found = await store.find({ selector: searchCriteria, sort, fields: ['value', 'metadata'] });
  return found.slice(offset, limit < 0 ? undefined : offset + limit);
}
