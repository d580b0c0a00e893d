export { documentDBPersistenceStoreFactory } from '../store/factories.ts';
