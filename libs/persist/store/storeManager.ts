import { documentDBPersistenceStoreFactory, type PersistenceStoreFactory } from './factories.ts';
import type { PersistenceStore, StoreOptions } from './persistenceStore.ts';

/** The versions of a store, and the factory that creates them. */
export class PersistenceStoreMetadata {
  constructor(
    readonly name: string,
    readonly persistenceStoreFactory: PersistenceStoreFactory,
    readonly versions: string[],
  ) {}
}

/** Opens each store only once. */
export class PersistenceStoreManager {
  readonly #metadataByName = new Map<string, PersistenceStoreMetadata>();
  readonly #openStores = new Map<string, Promise<PersistenceStore>>();
  #defaultFactory: PersistenceStoreFactory = documentDBPersistenceStoreFactory;

  /** Applies to stores that haven't been opened before. */
  registerDefaultStoreFactory(factory: PersistenceStoreFactory): void {
    this.#defaultFactory = factory;
  }

  openStore(name: string, options?: StoreOptions): Promise<PersistenceStore> {
    const version = options?.version || '0';
    const id = JSON.stringify([name, version]);
    const store = this.#openStores.get(id) ?? this.#create(name, version, options);
    this.#openStores.set(id, store);
    // After an error, the next call tries again.
    store.catch(() => this.#openStores.delete(id));
    return store;
  }

  #create(name: string, version: string, options: StoreOptions | undefined): Promise<PersistenceStore> {
    const metadata = this.#metadataByName.get(name) ?? new PersistenceStoreMetadata(name, this.#defaultFactory, []);
    this.#metadataByName.set(name, metadata);
    if (!metadata.versions.includes(version)) metadata.versions.push(version);
    return metadata.persistenceStoreFactory.createPersistenceStore(name, options);
  }

  /** Removes the store's records in all versions that were opened. */
  async deleteStore(name: string): Promise<void> {
    const versions = this.#metadataByName.get(name)?.versions ?? ['0'];
    for (const version of versions) await (await this.openStore(name, { version })).delete();
  }
}

export const persistenceStoreManager = new PersistenceStoreManager();
