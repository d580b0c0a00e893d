export { CachingDataProvider } from '../providers/enhanced/cachingDataProvider.ts';
