export { VKCoreWorkerManager } from '../connection/workerManager.ts';
