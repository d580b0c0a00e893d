export { fileSystemPersistenceStoreFactory } from '../store/factories.ts';
