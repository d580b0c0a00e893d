import { ArrayPersistenceStore } from './arrayStore.ts';
import { DocumentDBPersistenceStore } from './documentStore.ts';
import { FileSystemPersistenceStore } from './fileSystemStore.ts';
import { LocalPersistenceStore } from './localStore.ts';
import type { PersistenceStore, StoreOptions } from './persistenceStore.ts';

export interface PersistenceStoreFactory {
  /** The store is ready. */
  createPersistenceStore(name: string, options?: StoreOptions): Promise<PersistenceStore>;
}

/** The form of a factory. It makes no store. */
export const persistenceStoreFactory = {
  createPersistenceStore(_name: string, _options?: StoreOptions): undefined {},
};

function factoryOf(Store: new (name: string) => PersistenceStore): PersistenceStoreFactory {
  return {
    createPersistenceStore: async (name, options) => {
      const store = new Store(name);
      await store.Init(options);
      return store;
    },
  };
}

export const arrayPersistenceStoreFactory = factoryOf(ArrayPersistenceStore);
export const localPersistenceStoreFactory = factoryOf(LocalPersistenceStore);
export const fileSystemPersistenceStoreFactory = factoryOf(FileSystemPersistenceStore);
export const documentDBPersistenceStoreFactory = factoryOf(DocumentDBPersistenceStore);

/** Stores that share some options, such as their adapter. */
export class ConfigurableDocumentDBStoreFactory implements PersistenceStoreFactory {
  constructor(readonly preset?: StoreOptions) {}

  createPersistenceStore(name: string, options?: StoreOptions): Promise<PersistenceStore> {
    return documentDBPersistenceStoreFactory.createPersistenceStore(name, { ...this.preset, ...options });
  }
}
