import type { OfflineCache } from '../cache/offlineCache.ts';
import { isCachedResponse } from '../http/marks.ts';

/** What the handlers need of the persistence manager. */
export interface Connection {
  isOnline(): boolean;
  browserFetch(request: Request): Promise<Response>;
  getCache(): OfflineCache | null;
}

/** Obtains the response to a read. */
export type FetchStrategy = (request: Request, connection: Connection) => Promise<Response>;

/** Keeps a good response to a read, and returns the one to pass on. */
export type CacheStrategy = (request: Request, response: Response, connection: Connection) => Promise<Response>;

const unavailable = () => new Response(null, { status: 503, statusText: 'Offline, and nothing is cached' });

/** The network answers while there is one, then the cache. */
export const getCacheIfOfflineStrategy = (): FetchStrategy => async (request, connection) => {
  if (!connection.isOnline()) return (await connection.getCache()?.match(request)) ?? unavailable();
  try {
    return await connection.browserFetch(request.clone());
  } catch (error) {
    const cached = request.signal.aborted ? undefined : await connection.getCache()?.match(request);
    if (cached) return cached;
    throw error;
  }
};

/** Keeps all that the server allows to be kept. */
export const getHttpCacheHeaderStrategy = (): CacheStrategy => async (request, response, connection) => {
  const cache = connection.getCache();
  if (!cache || isCachedResponse(response)) return response;
  if (/\bno-store\b/i.test(response.headers.get('cache-control') ?? '')) await cache.delete(request);
  else await cache.put(request, response);
  return response;
};
