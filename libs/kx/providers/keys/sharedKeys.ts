import { KeyMap } from './keyMap.ts';

/** Returns the position of each key. The keys must all be different. */
function positionsOf<Key>(keys: readonly Key[]): KeyMap<Key, number> {
  return new KeyMap(new Map(keys.map((key, index) => [key, index])));
}

/**
 * Keys that never change. Adding keys creates an object that shares the map of positions with the previous one, and
 * each object ignores positions beyond its own size. So nothing is copied when thousands of rows are selected one after
 * another.
 */
export class SharedKeys<Key> implements Iterable<Key> {
  readonly size: number;
  readonly #positions: KeyMap<Key, number>;
  #set: ReadonlySet<Key> | undefined;

  static of<Key>(keys: Iterable<Key>): SharedKeys<Key> {
    return keys instanceof SharedKeys ? keys : new SharedKeys<Key>(new KeyMap()).with(keys);
  }

  private constructor(positions: KeyMap<Key, number>) {
    this.#positions = positions;
    this.size = positions.size;
  }

  has(key: Key): boolean {
    const position = this.#positions.get(key);
    return position !== undefined && position < this.size;
  }

  /** Returns this object if it already contains all keys. */
  with(keys: Iterable<Key>): SharedKeys<Key> {
    const missing = [...keys].filter((key) => !this.has(key));
    if (missing.length === 0) return this;
    const isLatest = this.#positions.size === this.size;
    const positions = isLatest ? this.#positions : positionsOf([...this]);
    for (const key of missing) if (!positions.has(key)) positions.set(key, positions.size);
    return new SharedKeys(positions);
  }

  /** Returns this object if it contains none of the keys. */
  without(keys: Iterable<Key>): SharedKeys<Key> {
    const removed = new Set(Array.from(keys, (key) => (this.has(key) ? this.#positions.get(key) : undefined)));
    removed.delete(undefined);
    return removed.size === 0
      ? this
      : new SharedKeys(positionsOf([...this].filter((_key, index) => !removed.has(index))));
  }

  toSet(): ReadonlySet<Key> {
    this.#set ??= new Set(this);
    return this.#set;
  }

  *[Symbol.iterator](): Iterator<Key> {
    for (const [key, position] of this.#positions) {
      if (position === this.size) return;
      yield key;
    }
  }
}
