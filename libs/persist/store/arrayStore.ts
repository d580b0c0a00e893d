import { KeyValuePersistenceStore } from './keyValueStore.ts';
import type { RecordMetadata, StoredRecord, StoreKey } from './persistenceStore.ts';

/** Records in memory, gone with the page. */
export class ArrayPersistenceStore extends KeyValuePersistenceStore {
  /** Lists whole numbers first, then the others in the order in which they came. */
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
