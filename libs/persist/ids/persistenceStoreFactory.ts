export { type PersistenceStoreFactory, persistenceStoreFactory } from '../store/factories.ts';
