import { KeyMap } from './keyMap.ts';

/** Returns the positions of keys that are all different. */
function placesOf<Key>(keys: readonly Key[]): KeyMap<Key, number> {
  return new KeyMap(new Map(keys.map((key, index) => [key, index])));
}

/**
 * Keys that never change. Adding keys creates an object that shares the same map. Each object ignores positions after
 * its own end. So nothing is copied when thousands of rows are selected one after another.
 */
export class SharedKeys<Key> implements Iterable<Key> {
  readonly size: number;
  readonly #places: KeyMap<Key, number>;
  #set: ReadonlySet<Key> | undefined;

  static of<Key>(keys: Iterable<Key>): SharedKeys<Key> {
    return keys instanceof SharedKeys ? keys : new SharedKeys<Key>(new KeyMap()).with(keys);
  }

  private constructor(places: KeyMap<Key, number>) {
    this.#places = places;
    this.size = places.size;
  }

  has(key: Key): boolean {
    const place = this.#places.get(key);
    return place !== undefined && place < this.size;
  }

  /** Returns this object if it already contains all keys. */
  with(keys: Iterable<Key>): SharedKeys<Key> {
    const missing = [...keys].filter((key) => !this.has(key));
    if (missing.length === 0) return this;
    const isLatest = this.#places.size === this.size;
    const places = isLatest ? this.#places : placesOf([...this]);
    for (const key of missing) if (!places.has(key)) places.set(key, places.size);
    return new SharedKeys(places);
  }

  /** Returns this object if it contains none of the keys. */
  without(keys: Iterable<Key>): SharedKeys<Key> {
    const removed = new Set(Array.from(keys, (key) => (this.has(key) ? this.#places.get(key) : undefined)));
    removed.delete(undefined);
    return removed.size === 0 ? this : new SharedKeys(placesOf([...this].filter((_key, index) => !removed.has(index))));
  }

  toSet(): ReadonlySet<Key> {
    this.#set ??= new Set(this);
    return this.#set;
  }

  *[Symbol.iterator](): Iterator<Key> {
    for (const [key, place] of this.#places) {
      if (place === this.size) return;
      yield key;
    }
  }
}
