import type { DefaultCacheHandler, EndpointOptions, ShreddedRows } from '../cache/cacheHandler.ts';
import type { NormalizedQuery } from '../cache/queryHandlers.ts';
import { buildEndpointKey, isCachedResponse, isReplayRequest, withoutQuery } from '../http/marks.ts';
import { logger } from '../logger.ts';
import { type PersistenceManager, persistenceManager } from '../manager/persistenceManager.ts';
import type { FetchEventLike } from '../manager/registration.ts';
import type { PersistenceStore } from '../store/persistenceStore.ts';
import { applyChanges, type UndoRedoRecord, type UndoRedoRow } from '../sync/changes.ts';
import { answerDelete, answerPatch, echo, getResourceKey, withoutOwnETags } from './offlineAnswers.ts';
import {
  type CacheStrategy,
  type FetchStrategy,
  getCacheIfOfflineStrategy,
  getHttpCacheHeaderStrategy,
} from './strategies.ts';

/** Changes of one resource, of which the last must stand. New resources don't depend on each other. */
const ordered = ['PUT', 'PATCH', 'DELETE'];

const hasOrder = ({ method }: Request): boolean => ordered.includes(method);

/** Lets changes of one resource happen one after another, on all pages of the site. */
function inTurn(request: Request, work: () => Promise<Response>): Promise<Response> {
  // Browsers have locks on secure pages alone.
  if (!hasOrder(request) || !globalThis.navigator?.locks) return work();
  return navigator.locks.request(`persist-write ${withoutQuery(request.url)}`, { signal: request.signal }, work);
}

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

/** Answers the requests of some endpoints: from the network, and without it from what the device has. */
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

  /** For a registration: `registration.addEventListener('fetch', proxy.getFetchEventListener())`. */
  getFetchEventListener() {
    return (event: FetchEventLike) => {
      // A write must not go out twice.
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
    if (isReplayRequest(request)) return this.#keepAnswer(request.clone(), await this.handleSyncReplay(request));
    const kept = request.clone();
    const answer = async () => {
      let response: Response;
      try {
        response = await (override ?? this[name]).call(this, request);
      } catch (error) {
        // What the caller has given up must not happen later.
        if (!kept.signal.aborted) await this.#queue(kept).catch((cause) => logger.error('Not queued', cause));
        throw error;
      }
      return this.#keepAnswer(kept, response, isCachedResponse(response));
    };
    return override ? answer() : inTurn(kept, answer);
  }

  #queue(request: Request, undoRedoDataArray?: readonly UndoRedoRecord[]): Promise<void> {
    return this.manager.getSyncManager().insertRequest(request.clone(), undoRedoDataArray && { undoRedoDataArray });
  }

  /** Queues what the device has answered for the server. */
  async #keepAnswer(request: Request, response: Response, isStored = false): Promise<Response> {
    if (!response.ok) return response;
    if (isRead(request)) {
      if (isStored && !this.manager.isOnline()) {
        await this.#queue(request).catch((error) => logger.error(`Not read again: ${request.url}`, error));
      }
      return this.#cache(request, response, this.manager).catch((error) => {
        logger.error(`The answer could not be kept for ${request.url}`, error);
        return response;
      });
    }
    // A failure here is no failure of the request: the server must not do again what it has done.
    const changes = await this.#findChanges(request, response).catch((error) => {
      logger.error(`The answer could not be read for ${request.url}`, error);
      return [];
    });
    // First of all, so that nothing is shown as changed that will not reach the server.
    if (isStored) await this.#queue(request, changes.filter(canUndo));
    await applyChanges(this.manager.stores, changes, 'redo').catch((error) =>
      logger.error(`The answer could not be kept for ${request.url}`, error),
    );
    return response;
  }

  async #findChanges(request: Request, response: Response): Promise<readonly UndoRedoRecord[]> {
    const shredded = await this.#handler.constructShreddedData(request, response);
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

  /** A later change that went past a waiting one would be undone by it. */
  async #isBehind(request: Request): Promise<boolean> {
    return hasOrder(request) && this.manager.getSyncManager().log.hasChangeOf(request.url);
  }

  /** Sends a write, or answers in the server's place when it can't be reached. */
  async #write(request: Request, answer: () => Promise<Response>): Promise<Response> {
    if (!this.manager.isOnline() || (await this.#isBehind(request))) return answer();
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
    // What is gone needs no deletion. The answer to an earlier try may have been lost.
    const isGone = request.method === 'DELETE' && (response.status === 404 || response.status === 410);
    return isGone ? new Response(null, { status: 204 }) : response;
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

/** The answer to an upload tells of the file, or nothing. The file itself is what was sent, unless a form was. */
async function withSentFile(request: Request, { storeName, rows }: ShreddedRows): Promise<ShreddedRows> {
  if (request.method === 'DELETE' || !rows.some(({ value }) => value instanceof Blob)) return { storeName, rows };
  const isForm = /^multipart\//i.test(request.headers.get('content-type') ?? '');
  if (request.method !== 'PUT' || isForm) return { storeName, rows: [] };
  const value = await request.clone().blob();
  return { storeName, rows: rows.map((row) => ({ ...row, value })) };
}

/** What was not there and is removed leaves nothing to take back. */
const canUndo = ({ operation, undoRedoData }: UndoRedoRecord) =>
  undoRedoData.some(({ undo }) => operation === 'upsert' || undo !== undefined);

async function readChange(store: PersistenceStore, key: UndoRedoRow['key'], redo: unknown): Promise<UndoRedoRow> {
  const undo = await store.findByKey(key).catch(() => null);
  return { key, undo, redo };
}

async function findPage(store: PersistenceStore, { searchCriteria, sort, offset, limit }: NormalizedQuery) {
  const found = await store.find({ selector: searchCriteria, sort });
  return found.slice(offset, limit < 0 ? undefined : offset + limit);
}
