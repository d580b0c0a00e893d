export { VKCoreLogger } from '../log/vkCoreLogger.ts';
