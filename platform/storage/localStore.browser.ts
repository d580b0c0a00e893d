import { IndexedDatabase, resultOf } from './indexedDatabase.ts';
import { BrowserKeyValueStore } from './keyValue.ts';

interface Copy {
  /** Number of changes so far. The higher one belongs to the newer values. */
  readonly edition: number;
  readonly values: Readonly<Record<string, string>>;
}

const name = 'localStore';
/** Prefix of the keys that belong to the device. Clearing the store keeps them. */
const deviceKeyPrefix = 'device.';
const editionKey = `${deviceKeyPrefix}edition`;

/**
 * The page's `localStorage`, which all its tabs share. Browsers write it to the disk up to a minute late, so a browser
 * that is killed would forget who has signed in. Therefore, each change also stores a copy of all values, which reaches
 * the disk immediately. The next start uses the copy if it's newer.
 */
export class BrowserLocalStore extends BrowserKeyValueStore {
  readonly #copies = new IndexedDatabase(name, [name], 'strict');
  #isChanged = false;
  #isCopying = false;

  private constructor() {
    super(localStorage);
  }

  static async open(): Promise<BrowserLocalStore> {
    const store = new BrowserLocalStore();
    // Some private windows have no IndexedDB. Only the copy is missing then.
    const copy = await store.#readCopy().catch(() => undefined);
    if (copy && store.#isOlderThan(copy)) store.#restore(copy);
    // Values without an edition are from an earlier release, which made no copies. They are newer than any copy.
    else if (store.#edition === 0) store.#countChange(copy?.edition);
    return store;
  }

  override set(key: string, value: string): void {
    if (this.get(key) === value) return;
    super.set(key, value);
    this.#countChange();
  }

  override remove(key: string): void {
    super.remove(key);
    this.#countChange();
  }

  override clear(): void {
    for (const key of this.keys()) if (!key.startsWith(deviceKeyPrefix)) super.remove(key);
    this.#countChange();
  }

  get #edition(): number {
    return Number(this.get(editionKey) ?? 0);
  }

  #isOlderThan(copy: Copy): boolean {
    return this.keys().length === 0 || (this.#edition > 0 && this.#edition < copy.edition);
  }

  #restore({ edition, values }: Copy): void {
    super.clear();
    for (const [key, value] of Object.entries(values)) super.set(key, value);
    super.set(editionKey, String(edition));
  }

  #countChange(edition = this.#edition): void {
    super.set(editionKey, String(edition + 1));
    this.#isChanged = true;
    if (!this.#isCopying) void this.#copy();
  }

  /** Changes made while a copy is being written go into the next one. */
  async #copy(): Promise<void> {
    this.#isCopying = true;
    while (this.#isChanged) {
      // Several changes usually come at the same time.
      await Promise.resolve();
      this.#isChanged = false;
      // If the copy can't be stored, the store continues without one until the next change.
      await this.#writeCopy().catch(() => {});
    }
    this.#isCopying = false;
  }

  #readCopy(): Promise<Copy | undefined> {
    return this.#copies.read((transaction) => resultOf(transaction.objectStore(name).get(name)));
  }

  async #writeCopy(): Promise<void> {
    await this.#copies.write((transaction) => {
      const values = Object.fromEntries(this.keys().map((key) => [key, this.get(key) ?? '']));
      const copy: Copy = { edition: this.#edition, values };
      return resultOf(transaction.objectStore(name).put(copy, name));
    });
  }
}
