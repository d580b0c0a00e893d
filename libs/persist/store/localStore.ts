import { logger } from '../logger.ts';
import { KeyValuePersistenceStore } from './keyValueStore.ts';
import type { RecordMetadata, StoredRecord, StoreKey } from './persistenceStore.ts';
import { readRecord, writeRecord } from './recordText.ts';

/**
 * Stores records in the browser's local storage. An item's name consists of the store's name, its version and the
 * record's key. So the names of two stores must not differ only by a digit at the end, such as "notes" and "notes1".
 */
export class LocalPersistenceStore extends KeyValuePersistenceStore {
  get #prefix(): string {
    return `${this.name}${this.getVersion() ?? ''}`;
  }

  #read(itemName: string): StoredRecord | undefined {
    const text = localStorage.getItem(itemName);
    if (!text) return undefined;
    try {
      return readRecord(text);
    } catch {
      logger.log('data is not in valid JSON format: ', itemName);
      return undefined;
    }
  }

  protected async getItem(key: StoreKey): Promise<StoredRecord | undefined> {
    return this.#read(`${this.#prefix}${key}`);
  }

  protected async _insert(key: StoreKey, metadata: RecordMetadata | undefined, value: unknown): Promise<void> {
    localStorage.setItem(`${this.#prefix}${key}`, await writeRecord({ key, metadata, value }));
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    const itemName = `${this.#prefix}${key}`;
    const isStored = this.#read(itemName) !== undefined;
    if (isStored) localStorage.removeItem(itemName);
    return isStored;
  }

  async keys(): Promise<StoreKey[]> {
    const prefix = this.#prefix;
    return Object.keys(localStorage)
      .filter((itemName) => itemName.startsWith(prefix))
      .flatMap((itemName) => {
        const record = this.#read(itemName);
        return record ? [record.key || itemName.slice(prefix.length)] : [];
      });
  }
}
