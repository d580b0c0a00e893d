/*
 * Keeps keys in a native set, plus an index that maps an equal array or object to the stored
 * instance. Lookups and changes first resolve the key through the index and then use the native
 * set, so both have to be changed together. Iteration reads the native set alone, in insertion
 * order.
 */
import { KeyIndex } from './keyIndex.ts';

/** Set that compares keys by their contents. It keeps the first of several equal keys. */
export class KeyAwareSet<Key> implements Set<Key> {
  readonly initialKeys: Iterable<Key> | undefined;
  readonly #set = new Set<Key>();
  readonly #index = new KeyIndex(this.#set);

  constructor(initialKeys?: Iterable<Key>) {
    this.initialKeys = initialKeys;
    for (const key of initialKeys ?? []) this.add(key);
  }

  get size(): number {
    return this.#set.size;
  }

  get [Symbol.toStringTag](): string {
    return this.#set[Symbol.toStringTag];
  }

  has(key: Key): boolean {
    return this.#set.has(this.#index.resolve(key));
  }

  add(key: Key): this {
    if (!this.has(key)) {
      this.#set.add(key);
      this.#index.add(key);
    }
    return this;
  }

  delete(key: Key): boolean {
    // The native set and the index both delete by identity, so they need the stored instance.
    // Deleting a new [1, 2] removes the [1, 2] that was added earlier.
    const storedKey = this.#index.resolve(key);
    if (!this.#set.delete(storedKey)) return false;
    this.#index.delete(storedKey);
    return true;
  }

  clear(): void {
    this.#set.clear();
    this.#index.clear();
  }

  forEach(callback: (key: Key, sameKey: Key, set: Set<Key>) => void, thisValue?: unknown): void {
    for (const key of this.#set) Reflect.apply(callback, thisValue, [key, key, this]);
  }

  entries(): SetIterator<[Key, Key]> {
    return this.#set.entries();
  }

  keys(): SetIterator<Key> {
    return this.#set.keys();
  }

  values(): SetIterator<Key> {
    return this.#set.values();
  }

  [Symbol.iterator](): SetIterator<Key> {
    return this.#set.values();
  }
}
