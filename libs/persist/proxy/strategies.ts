import type { OfflineCache } from '../cache/offlineCache.ts';
import { readVary } from '../cache/varyTest.ts';
import { isCachedResponse } from '../http/marks.ts';

/** The parts of the persistence manager that the strategies need. */
export interface Connection {
  isOnline(): boolean;
  browserFetch(request: Request): Promise<Response>;
  getCache(): OfflineCache | null;
}

/** Gets the response to a read request. */
export type FetchStrategy = (request: Request, connection: Connection) => Promise<Response>;

/** Stores a successful response to a read request, and returns the response to pass on. */
export type CacheStrategy = (request: Request, response: Response, connection: Connection) => Promise<Response>;

const unavailable = () => new Response(null, { status: 503, statusText: 'Offline, and nothing is cached' });

/** Uses the network, and the cache if the network can't be reached. */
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

const forbidsStoring = ({ headers }: Request | Response) => /\bno-store\b/i.test(headers.get('cache-control') ?? '');

/** Status of a response that contains only a part of a file. */
const PARTIAL_CONTENT = 206;

/** A response that depends on more than the request's headers can't answer another request. */
const canBeReused = ({ headers }: Response) => !readVary(headers.get('vary')).includes('*');

/**
 * Stores all responses that the server and the request allow to be stored. If only the request forbids it, an earlier
 * response stays in the cache.
 */
export const getHttpCacheHeaderStrategy = (): CacheStrategy => async (request, response, connection) => {
  const cache = connection.getCache();
  if (!cache || isCachedResponse(response) || response.status === PARTIAL_CONTENT) return response;
  if (forbidsStoring(response) || !canBeReused(response)) await cache.delete(request, { ignoreBody: true });
  else if (request.cache !== 'no-store' && !forbidsStoring(request)) await cache.put(request, response);
  return response;
};
