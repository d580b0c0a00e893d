import { KeyValuePersistenceStore } from './keyValueStore.ts';
import type { RecordMetadata, StoredRecord, StoreKey } from './persistenceStore.ts';
import { readRecord, writeRecord } from './recordText.ts';

const isMissing = (error: unknown) => error instanceof DOMException && error.name === 'NotFoundError';

/** Uses a digest, because a key can be longer than the name of a file. */
async function fileNameOf(key: StoreKey): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(String(key)));
  return `${[...new Uint8Array(digest)].map((byte) => byte.toString(16).padStart(2, '0')).join('')}.json`;
}

/** Stores each record as a file, in the page's private part of the device's file system. */
export class FileSystemPersistenceStore extends KeyValuePersistenceStore {
  async #getFolder(): Promise<FileSystemDirectoryHandle> {
    const root = await navigator.storage.getDirectory();
    return root.getDirectoryHandle(encodeURIComponent(`${this.name}-${this.getVersion()}`), { create: true });
  }

  protected async getItem(key: StoreKey): Promise<StoredRecord | undefined> {
    try {
      const file = await (await this.#getFolder()).getFileHandle(await fileNameOf(key));
      const text = await (await file.getFile()).text();
      // An empty file was created, but its content was never written.
      return text ? readRecord(text) : undefined;
    } catch (error) {
      if (isMissing(error)) return undefined;
      throw error;
    }
  }

  protected async _insert(key: StoreKey, metadata: RecordMetadata | undefined, value: unknown): Promise<void> {
    const text = await writeRecord({ key, metadata, value });
    const file = await (await this.#getFolder()).getFileHandle(await fileNameOf(key), { create: true });
    const writer = await file.createWritable();
    try {
      await writer.write(text);
      // The file keeps its previous content until the writer is closed.
      await writer.close();
    } catch (error) {
      await writer.abort().catch(() => {});
      throw error;
    }
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    try {
      await (await this.#getFolder()).removeEntry(await fileNameOf(key));
      return true;
    } catch (error) {
      if (isMissing(error)) return false;
      throw error;
    }
  }

  async keys(): Promise<StoreKey[]> {
    const keys: StoreKey[] = [];
    for await (const entry of (await this.#getFolder()).values()) {
      if (!(entry instanceof FileSystemFileHandle)) continue;
      const text = await (await entry.getFile()).text();
      if (text) keys.push(JSON.parse(text).key);
    }
    return keys;
  }
}
