export { PersistenceManager, persistenceManager } from '../manager/persistenceManager.ts';
