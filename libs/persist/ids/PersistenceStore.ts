export * from '../store/persistenceStore.ts';
