export { VKCoreLogger } from '../log/vkCoreLogger.ts';
export { LogDocumentStoreManager } from '../usage/logDocumentStoreManager.ts';
