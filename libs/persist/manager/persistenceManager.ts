import { DefaultCacheHandler } from '../cache/cacheHandler.ts';
import type { OfflineCache } from '../cache/offlineCache.ts';
import { OfflineCacheManager } from '../cache/offlineCacheManager.ts';
import { logger } from '../logger.ts';
import { isObject } from '../store/paths.ts';
import { PersistenceStoreManager, persistenceStoreManager } from '../store/storeManager.ts';
import { SyncLog } from '../sync/syncLog.ts';
import { PersistenceSyncManager } from '../sync/syncManager.ts';
import { PersistenceFetchEvent, PersistenceRegistration } from './registration.ts';
import { createRequestObject } from './requestObject.ts';

/** Some phones report the type of the connection. */
const hasNoConnection = () => {
  const connection: unknown = 'connection' in navigator ? navigator.connection : undefined;
  return isObject(connection) && connection.type === 'none';
};

/** Intercepts the requests of a page. */
export class PersistenceManager {
  readonly handler: DefaultCacheHandler;
  readonly caches: OfflineCacheManager;
  readonly #syncManager: PersistenceSyncManager;
  #registrations: readonly PersistenceRegistration[] = [];
  #isForcedOffline = false;
  #isOffline = false;
  #cache: OfflineCache | null = null;
  #browser: { readonly fetch: typeof fetch; readonly XMLHttpRequest: typeof XMLHttpRequest } | undefined;

  constructor(readonly stores: PersistenceStoreManager = new PersistenceStoreManager()) {
    this.handler = new DefaultCacheHandler(stores);
    this.caches = new OfflineCacheManager(this.handler);
    const log = new SyncLog(stores, this.handler);
    this.#syncManager = new PersistenceSyncManager(log, (request) => this.browserFetch(request));
  }

  /**
   * Sends all requests by `fetch` and `XMLHttpRequest` through this manager until the page is closed. Further calls
   * have no effect.
   */
  async init(): Promise<void> {
    logger.log('PersistenceManager: Initilizing');
    if ('window' in globalThis && !this.#browser) {
      this.#browser = { fetch: window.fetch.bind(window), XMLHttpRequest: window.XMLHttpRequest };
      // Passes on a complete request as the same object, because it may be marked as a replay.
      window.fetch = async (input, options) =>
        this.#intercept(input instanceof Request && !options ? input : new Request(input, options));
      window.XMLHttpRequest = createRequestObject(window.XMLHttpRequest);
      addEventListener('offline', () => {
        this.#isOffline = true;
      });
      addEventListener('online', () => {
        this.#isOffline = false;
      });
    }
    this.#cache = this.caches.open('systemCache');
  }

  async register({ scope }: { readonly scope?: string | RegExp } = {}): Promise<PersistenceRegistration> {
    const registration = new PersistenceRegistration(scope, (removed) => {
      const isRegistered = this.#registrations.includes(removed);
      this.#registrations = this.#registrations.filter((other) => other !== removed);
      return isRegistered;
    });
    this.#registrations = [...this.#registrations, registration];
    return registration;
  }

  /** Returns the first registration for a URL. */
  async getRegistration(url: string): Promise<PersistenceRegistration | undefined> {
    return this.#registrations.find((registration) => registration.matches(url));
  }

  async getRegistrations(): Promise<PersistenceRegistration[]> {
    return [...this.#registrations];
  }

  forceOffline(isOffline: boolean): void {
    logger.log('PersistenceManager: forceOffline is called with value: ', isOffline);
    this.#isForcedOffline = isOffline;
  }

  isOnline(): boolean {
    return navigator.onLine !== false && !hasNoConnection() && !this.#isOffline && !this.#isForcedOffline;
  }

  /** Sends a request directly to the network, without any registration. */
  async browserFetch(request: Request): Promise<Response> {
    return (this.#browser?.fetch ?? fetch)(request);
  }

  /** Null before `init`. */
  getCache(): OfflineCache | null {
    return this.#cache;
  }

  getSyncManager(): PersistenceSyncManager {
    return this.#syncManager;
  }

  /**
   * Lets the first matching registration with listeners answer, however long it takes. If there is none, the network
   * answers.
   */
  async #intercept(request: Request): Promise<Response> {
    const registration = this.#registrations.find((one) => one.fetchListeners.length > 0 && one.matches(request.url));
    if (!registration) return this.browserFetch(request);
    request.signal.throwIfAborted();
    const event = new PersistenceFetchEvent(request);
    const allListeners = Promise.all(registration.fetchListeners.map(async (listener) => listener(event)));
    // Rejects if a listener fails before it has answered. Doesn't wait for a listener that continues after its answer.
    return Promise.race([event.response, allListeners.then(() => event.response)]);
  }
}

export const persistenceManager = new PersistenceManager(persistenceStoreManager);

/** The caches of this page. */
export const offlineCacheManager = persistenceManager.caches;
