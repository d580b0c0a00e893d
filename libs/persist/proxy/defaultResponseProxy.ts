import type { DefaultCacheHandler, EndpointOptions, ShreddedRows } from '../cache/cacheHandler.ts';
import type { NormalizedQuery } from '../cache/queryHandlers.ts';
import { buildEndpointKey, isCachedResponse, isReplayRequest } from '../http/marks.ts';
import { logger } from '../logger.ts';
import type { PersistenceManager } from '../manager/persistenceManager.ts';
import type { PersistenceStore } from '../store/persistenceStore.ts';
import type { UndoRedoRecord, UndoRedoRow } from '../sync/syncLog.ts';
import { answerDelete, answerPatch, echo, getResourceKey, withoutOwnETags } from './offlineAnswers.ts';
import {
  type CacheStrategy,
  type FetchStrategy,
  getCacheIfOfflineStrategy,
  getHttpCacheHeaderStrategy,
} from './strategies.ts';

export type RequestHandler = (this: DefaultResponseProxy, request: Request) => Promise<Response>;

type HandlerName =
  'handleGet' | 'handlePost' | 'handlePut' | 'handlePatch' | 'handleDelete' | 'handleHead' | 'handleOptions';

export interface ProxyOptions extends EndpointOptions {
  readonly fetchStrategy?: FetchStrategy;
  readonly cacheStrategy?: CacheStrategy;
  /** In the place of the proxy's own. */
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

/** The server was not reached, or says that it could not begin. Any other answer is for the caller to see. */
const UNAVAILABLE = 503;

const isRead = ({ method }: Request) => method === 'GET' || method === 'HEAD';
const isAborted = (error: unknown) => error instanceof DOMException && error.name === 'AbortError';

/** Answers the requests of some endpoints: from the network, and without it from what the device has. */
export class DefaultResponseProxy {
  readonly #fetch: FetchStrategy;
  readonly #cache: CacheStrategy;

  constructor(
    readonly manager: PersistenceManager,
    readonly options: ProxyOptions = {},
  ) {
    this.#fetch = options.fetchStrategy ?? getCacheIfOfflineStrategy();
    this.#cache = options.cacheStrategy ?? getHttpCacheHeaderStrategy();
  }

  get #handler(): DefaultCacheHandler {
    return this.manager.handler;
  }

  /** For a registration: `registration.addEventListener('fetch', proxy.getFetchEventListener())`. */
  getFetchEventListener() {
    return (event: { readonly request: Request; respondWith(answer: Promise<Response>): void }) =>
      event.respondWith(this.processRequest(event.request));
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
    const isReplay = isReplayRequest(request);
    const kept = request.clone();
    const handle = isReplay ? this.handleSyncReplay : (this.options.requestHandlerOverride?.[name] ?? this[name]);
    let response: Response;
    try {
      response = await handle.call(this, request);
    } catch (error) {
      // What the caller has given up must not happen later.
      if (!isReplay && !isAborted(error)) await this.#queue(kept).catch((cause) => logger.error('Not queued', cause));
      throw error;
    }
    if (!response.ok) return response;
    const isStored = isCachedResponse(response);
    const changes = await this.#keepAnswer(kept, response);
    const isDue = isStored && (!isRead(kept) || !this.manager.isOnline());
    if (!isReplay && isDue) await this.#queue(kept, changes);
    return response;
  }

  #queue(request: Request, undoRedoDataArray?: readonly (UndoRedoRecord | null)[]): Promise<void> {
    return this.manager.getSyncManager().insertRequest(request.clone(), undoRedoDataArray && { undoRedoDataArray });
  }

  /** A failure here is no failure of the request: the server has done it, and must not do it again. */
  async #keepAnswer(request: Request, response: Response): Promise<readonly (UndoRedoRecord | null)[] | undefined> {
    try {
      if (isRead(request)) await this.#cache(request, response, this.manager);
      else return await this.#updateStores(request, response);
    } catch (error) {
      logger.error(`The answer could not be kept for ${request.url}`, error);
    }
    return undefined;
  }

  async #updateStores(request: Request, response: Response) {
    const shredded = await this.#handler.constructShreddedData(request, response);
    return shredded && Promise.all(shredded.map((rows) => this.#updateStore(request, rows)));
  }

  async #updateStore(request: Request, { storeName, rows }: ShreddedRows): Promise<UndoRedoRecord | null> {
    const store = await this.manager.stores.openStore(storeName);
    if (request.method === 'DELETE') {
      const [row] = rows;
      const key = row?.key ?? getResourceKey(request.url);
      const undoRedoData = row ? [await readChange(store, key, null)] : [];
      await store.removeByKey(key);
      return undoRedoData.length > 0 ? { storeName, operation: 'remove', undoRedoData } : null;
    }
    const undoRedoData = await Promise.all(rows.map(({ key, value }) => readChange(store, key, value)));
    await store.upsertAll(rows);
    return undoRedoData.length > 0 ? { storeName, operation: 'upsert', undoRedoData } : null;
  }

  /** Sends a write, or answers in the server's place when it can't be reached. */
  async #write(request: Request, answer: () => Promise<Response>): Promise<Response> {
    if (!this.manager.isOnline()) return answer();
    try {
      const response = await this.manager.browserFetch(request.clone());
      return response.status === UNAVAILABLE ? await answer() : response;
    } catch (error) {
      if (isAborted(error)) throw error;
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

  handleSyncReplay(request: Request): Promise<Response> {
    return this.manager.browserFetch(withoutOwnETags(request));
  }

  /** Looks among the resources that other answers have brought. */
  async #search(request: Request): Promise<Response | undefined> {
    const { jsonProcessor, queryHandler } = this.options;
    const query = queryHandler?.normalizeQueryParameter(request.url);
    const [element] = (await jsonProcessor?.shredder?.(new Response('[]'))) ?? [];
    if (!query?.searchCriteria || !element || !jsonProcessor?.unshredder) return undefined;
    const store = await this.manager.stores.openStore(element.name);
    const data = await findPage(store, query);
    const headers = { 'content-type': 'application/json' };
    return jsonProcessor.unshredder([{ ...element, resourceType: 'collection', data }], new Response('', { headers }));
  }
}

async function readChange(store: PersistenceStore, key: UndoRedoRow['key'], redo: unknown): Promise<UndoRedoRow> {
  const undo = await store.findByKey(key).catch(() => null);
  return { key, undo, redo };
}

async function findPage(store: PersistenceStore, { searchCriteria, sort, offset, limit }: NormalizedQuery) {
  const found = await store.find({ selector: searchCriteria, sort });
  return found.slice(offset, limit < 0 ? undefined : offset + limit);
}
