/*
 * Gets the factory from the current runtime; `createDataManager` returns a new manager on each
 * call.
 */
import { Runtime } from '../../runtime/runtime.ts';
import { DataManager } from './dataManager.ts';

export class DataManagerFactory {
  static getInstance(): DataManagerFactory {
    return Runtime.current.get(DataManagerFactory);
  }

  createDataManager(): DataManager {
    return new DataManager();
  }
}
