import { DocumentDBPersistenceStore } from './documentStore.ts';
import { FileSystemPersistenceStore } from './fileSystemStore.ts';
import { KeyValuePersistenceStore } from './keyValueStore.ts';
import { LocalPersistenceStore } from './localStore.ts';
import type { PersistenceStore, RecordMetadata, StoredRecord, StoreKey, StoreOptions } from './persistenceStore.ts';

/** Stores records in memory until the page is closed. */
class ArrayPersistenceStore extends KeyValuePersistenceStore {
  /** A plain object lists whole numbers first, then the other keys in the order in which they were added. */
  readonly #records: Record<string, StoredRecord> = Object.create(null);

  protected async getItem(key: StoreKey): Promise<StoredRecord | undefined> {
    return this.#records[key];
  }

  protected async _insert(key: StoreKey, metadata: RecordMetadata | undefined, value: unknown): Promise<void> {
    this.#records[key] = { key, metadata, value };
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    return key in this.#records && delete this.#records[key];
  }

  async keys(): Promise<StoreKey[]> {
    return Object.keys(this.#records);
  }
}

export interface PersistenceStoreFactory {
  /** Resolves when the store is ready. */
  createPersistenceStore(name: string, options?: StoreOptions): Promise<PersistenceStore>;
}

/** Shows the interface of a factory. It doesn't create a store. */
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

/** Creates stores that share some options, such as their adapter. */
export class ConfigurableDocumentDBStoreFactory implements PersistenceStoreFactory {
  constructor(readonly preset?: StoreOptions) {}

  createPersistenceStore(name: string, options?: StoreOptions): Promise<PersistenceStore> {
    return documentDBPersistenceStoreFactory.createPersistenceStore(name, { ...this.preset, ...options });
  }
}
