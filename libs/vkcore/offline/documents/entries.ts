import { createTaskQueue } from 'platform';
import { Constants } from '../../constants/index.ts';
import { DocumentStore } from '../../stores/documentStore.ts';
import { hashUrl } from '../../util/hashes.ts';
import { CacheKey, decryptObject, encryptObject } from './cipher.ts';

/** Returns an id above 0, always the same for the same text. */
export const idOf = (text: string): number => Number.parseInt(hashUrl(text).slice(0, 13), 16) + 1;

const rangeOf = (prefix: string) => [prefix, `${prefix}\uffff`] as const;

/** Encrypted documents of the cache. Failures of the document database reach the caller. */
export class Entries {
  readonly #store = new DocumentStore(Constants.RECORD_CACHE_STORE);
  /** Runs changes one after another, since most of them read an entry before they write it. */
  readonly change = createTaskQueue();

  async open(): Promise<void> {
    const [{ isNew }] = await Promise.all([CacheKey.get(), this.#store.initDB()]);
    // The entries' key was lost, so nobody can ever read them.
    if (isNew) await this.#store.clearAll();
  }

  async read<Entry>(key: string): Promise<Entry | undefined> {
    // When asked for a single document, the store would report a failure as a missing document.
    const [found] = await this.#store.getRangeDocuments(key, key);
    return found && decryptObject<Entry>(String(found.data), key);
  }

  /** Returns all entries whose keys start with the prefix. */
  async list<Entry>(prefix: string): Promise<readonly (readonly [key: string, entry: Entry])[]> {
    const found = await this.#store.getRangeDocuments(...rangeOf(prefix));
    return Promise.all(
      found.map(async ({ _id, data }) => [_id, await decryptObject<Entry>(String(data), _id)] as const),
    );
  }

  async write<Entry>(key: string, entry: Entry): Promise<void> {
    await this.#store.storeDocument(key, await encryptObject(entry, key));
  }

  async remove(key: string): Promise<void> {
    await this.#store.removeDocument(key);
  }

  async removeAll(prefix: string): Promise<void> {
    for (const { _id } of await this.#store.getRangeDocuments(...rangeOf(prefix), false)) await this.remove(_id);
  }

  async removeWhere<Entry>(prefix: string, shouldRemove: (entry: Entry) => boolean): Promise<void> {
    for (const [key, entry] of await this.list<Entry>(prefix)) if (shouldRemove(entry)) await this.remove(key);
  }

  clear(): Promise<void> {
    return this.change(() => this.#store.clearAll());
  }
}
