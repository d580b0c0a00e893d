export type { EndpointOptions } from './cache/cacheHandler.ts';
export type { MatchOptions } from './cache/cacheKeys.ts';
export type { OfflineCache } from './cache/offlineCache.ts';
export { corvaneRestQueryHandler, type NormalizedQuery, type QueryHandler } from './cache/queryHandlers.ts';
export { isCachedResponse } from './http/marks.ts';
export { parseMultipartFormData } from './http/multipart.ts';
export * from './http/records.ts';
export { selectorToOperationTree } from './http/selectorTree.ts';
export * as persistenceUtils from './ids/persistenceUtils.ts';
export { logger, type PersistLogger } from './logger.ts';
export { offlineCacheManager, PersistenceManager, persistenceManager } from './manager/persistenceManager.ts';
export { DefaultResponseProxy, type ProxyOptions, type RequestHandler } from './proxy/defaultResponseProxy.ts';
export {
  type CacheStrategy,
  type FetchStrategy,
  getCacheIfOfflineStrategy,
  getHttpCacheHeaderStrategy,
} from './proxy/strategies.ts';
export { simpleBinaryDataShredding } from './shredding/binary.ts';
export { corvaneRestJsonShredding, simpleJsonShredding } from './shredding/json.ts';
export type { DataMapping, Shredder, Unshredder } from './shredding/shredder.ts';
export * from './store/factories.ts';
export * from './store/persistenceStore.ts';
export { type Selector, satisfy } from './store/selectors.ts';
export { PersistenceStoreManager, persistenceStoreManager } from './store/storeManager.ts';
export type { UndoRedoRecord } from './sync/changes.ts';
export type { SyncDecision, SyncEvent } from './sync/listeners.ts';
export type { SyncLogEntry } from './sync/syncLog.ts';
export type { SyncFailure, SyncOptions } from './sync/syncManager.ts';
