import { logger } from '../logger.ts';
import { KeyValuePersistenceStore } from './keyValueStore.ts';
import type { RecordMetadata, StoredRecord, StoreKey } from './persistenceStore.ts';
import { readRecord, writeRecord } from './recordText.ts';

/**
 * Stores records in the browser's local storage. An item's name consists of the store's name, its version and the
 * record's key. So don't name a store like another one with a digit at the end.
 */
export class LocalPersistenceStore extends KeyValuePersistenceStore {
  get #prefix(): string {
    return `${this.name}${this.getVersion() ?? ''}`;
  }

  #read(item: string): StoredRecord | undefined {
    const text = localStorage.getItem(item);
    if (!text) return undefined;
    try {
      return readRecord(text);
    } catch {
      logger.log('data is not in valid JSON format: ', item);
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
    const item = `${this.#prefix}${key}`;
    const isStored = this.#read(item) !== undefined;
    if (isStored) localStorage.removeItem(item);
    return isStored;
  }

  async keys(): Promise<StoreKey[]> {
    const prefix = this.#prefix;
    return Object.keys(localStorage)
      .filter((item) => item.startsWith(prefix))
      .flatMap((item) => {
        const record = this.#read(item);
        return record ? [record.key || item.slice(prefix.length)] : [];
      });
  }
}
