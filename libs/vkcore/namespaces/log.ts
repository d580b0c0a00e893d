export { VKCoreLogger } from '../log/vkCoreLogger.ts';
export { LogCategorize } from '../usage/export/logCategorize.ts';
export { LogDocumentStoreManager } from '../usage/logDocumentStoreManager.ts';
