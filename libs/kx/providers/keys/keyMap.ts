/*
 * Stores entries in a native map and uses an index to turn an equal array or object into the key
 * already stored there. Reads and changes resolve the key first, then go to the native map. A key
 * enters or leaves the index together with its entry, which keeps both in step.
 */
import { KeyIndex } from './keyIndex.ts';

/** Map that compares keys by their contents. An entry keeps the key with which it was first added. */
export class KeyMap<Key, Value> implements Map<Key, Value> {
  readonly #map: Map<Key, Value>;
  readonly #index: KeyIndex<Key>;

  /** A native map isn't copied: it's used and changed directly. */
  constructor(entries: Iterable<readonly [Key, Value]> = []) {
    this.#map = entries instanceof Map ? entries : new Map();
    this.#index = new KeyIndex(this.#map);
    // The keys of a native map are indexed without being compared, so it must not hold two equal
    // ones.
    if (entries instanceof Map) for (const key of this.#map.keys()) this.#index.add(key);
    else for (const [key, value] of entries) this.set(key, value);
  }

  get size(): number {
    return this.#map.size;
  }

  get [Symbol.toStringTag](): string {
    return this.#map[Symbol.toStringTag];
  }

  get(key: Key): Value | undefined {
    return this.#map.get(this.#index.resolve(key));
  }

  has(key: Key): boolean {
    return this.#map.has(this.#index.resolve(key));
  }

  set(key: Key, value: Value): this {
    const storedKey = this.#index.resolve(key);
    // Has to be checked before the entry is stored, or a new key wouldn't be indexed. Setting 'a'
    // for [1] and 'b' for another [1] leaves the first array with 'b'.
    if (!this.#map.has(storedKey)) this.#index.add(storedKey);
    this.#map.set(storedKey, value);
    return this;
  }

  delete(key: Key): boolean {
    const storedKey = this.#index.resolve(key);
    if (!this.#map.delete(storedKey)) return false;
    this.#index.delete(storedKey);
    return true;
  }

  clear(): void {
    this.#map.clear();
    this.#index.clear();
  }

  forEach(callback: (value: Value, key: Key, map: Map<Key, Value>) => void, thisValue?: unknown): void {
    for (const [key, value] of this.#map) Reflect.apply(callback, thisValue, [value, key, this]);
  }

  entries(): MapIterator<[Key, Value]> {
    return this.#map.entries();
  }

  keys(): MapIterator<Key> {
    return this.#map.keys();
  }

  values(): MapIterator<Value> {
    return this.#map.values();
  }

  [Symbol.iterator](): MapIterator<[Key, Value]> {
    return this.#map.entries();
  }
}
