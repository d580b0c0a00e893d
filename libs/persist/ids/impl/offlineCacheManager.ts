export { offlineCacheManager } from '../../manager/persistenceManager.ts';
