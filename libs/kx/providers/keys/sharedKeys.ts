import { KeyMap } from './keyMap.ts';

/** Of keys that are known to differ. */
function placesOf<Key>(keys: readonly Key[]): KeyMap<Key, number> {
  return new KeyMap(new Map(keys.map((key, place) => [key, place])));
}

/**
 * Keys that never change. Those made by adding share one map with those that they were made from, and see only the places
 * before their own end: so nothing is copied when rows are picked by the thousand, one after the other.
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

  /** These very keys when it has them all. */
  with(keys: Iterable<Key>): SharedKeys<Key> {
    const missing = [...keys].filter((key) => !this.has(key));
    if (missing.length === 0) return this;
    const isLatest = this.#places.size === this.size;
    const places = isLatest ? this.#places : placesOf([...this]);
    for (const key of missing) if (!places.has(key)) places.set(key, places.size);
    return new SharedKeys(places);
  }

  /** These very keys when it has none of them. */
  without(keys: Iterable<Key>): SharedKeys<Key> {
    const removed = new Set(Array.from(keys, (key) => (this.has(key) ? this.#places.get(key) : undefined)));
    removed.delete(undefined);
    return removed.size === 0 ? this : new SharedKeys(placesOf([...this].filter((_key, place) => !removed.has(place))));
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
