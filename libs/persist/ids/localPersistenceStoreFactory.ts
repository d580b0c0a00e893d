export { localPersistenceStoreFactory } from '../store/factories.ts';
