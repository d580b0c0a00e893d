export { arrayPersistenceStoreFactory } from '../store/factories.ts';
