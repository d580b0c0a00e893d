import type { DefaultCacheHandler } from './cacheHandler.ts';
import type { MatchOptions } from './cacheKeys.ts';
import { OfflineCache } from './offlineCache.ts';

/** All caches of the page, in the order in which they were opened. */
export class OfflineCacheManager {
  readonly #caches = new Map<string, OfflineCache>();

  constructor(readonly handler: DefaultCacheHandler) {}

  open(name: string): OfflineCache {
    const cache = this.#caches.get(name) ?? new OfflineCache(name, `offlineCaches-${name}`, this.handler);
    this.#caches.set(name, cache);
    return cache;
  }

  async match(request: Request, options?: MatchOptions): Promise<Response | undefined> {
    for (const cache of this.#caches.values()) {
      const response = await cache.match(request, options);
      if (response) return response;
    }
    return undefined;
  }

  async has(name: string): Promise<boolean> {
    return this.#caches.has(name);
  }

  async delete(name: string): Promise<boolean> {
    const cache = this.#caches.get(name);
    await cache?.clear();
    return this.#caches.delete(name);
  }

  async keys(): Promise<string[]> {
    return [...this.#caches.keys()];
  }
}
