export { PersistenceStoreManager, persistenceStoreManager } from '../store/storeManager.ts';
