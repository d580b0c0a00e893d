import { SharedKeys } from './sharedKeys.ts';

/**
 * Keys of the selected or expanded rows: either those listed, or all except those listed. Key sets never change.
 * Methods return a new set, or the same one if there is nothing to change.
 */
export type KeySet<Key = unknown> = KeySetImpl<Key> | AllKeySetImpl<Key>;

abstract class ListedKeys<Key> {
  protected readonly listed: SharedKeys<Key>;

  constructor(keys: Iterable<Key> = []) {
    this.listed = SharedKeys.of(keys);
  }

  isAddAll(): this is AllKeySetImpl<Key> {
    return this instanceof AllKeySetImpl;
  }

  /** Returns a set of the same class. The constructors of all classes take the listed keys. */
  protected withListedKeys(keys: SharedKeys<Key>): this {
    return keys === this.listed ? this : Reflect.construct(this.constructor, [keys]);
  }

  protected withoutListedKeys(): this {
    return this.listed.size === 0 ? this : this.withListedKeys(SharedKeys.of([]));
  }
}

/** Contains the listed keys. */
export class KeySetImpl<Key = unknown> extends ListedKeys<Key> {
  has(key: Key): boolean {
    return this.listed.has(key);
  }

  add(keys: Iterable<Key>): this {
    return this.withListedKeys(this.listed.with(keys));
  }

  delete(keys: Iterable<Key>): this {
    return this.withListedKeys(this.listed.without(keys));
  }

  clear(): this {
    return this.withoutListedKeys();
  }

  addAll(): AllKeySetImpl<Key> {
    return new AllKeySetImpl();
  }

  values(): ReadonlySet<Key> {
    return this.listed.toSet();
  }
}

/** Contains all keys except the listed ones. */
export class AllKeySetImpl<Key = unknown> extends ListedKeys<Key> {
  has(key: Key): boolean {
    return !this.listed.has(key);
  }

  add(keys: Iterable<Key>): this {
    return this.withListedKeys(this.listed.without(keys));
  }

  delete(keys: Iterable<Key>): this {
    return this.withListedKeys(this.listed.with(keys));
  }

  clear(): KeySetImpl<Key> {
    return new KeySetImpl();
  }

  addAll(): this {
    return this.withoutListedKeys();
  }

  deletedValues(): ReadonlySet<Key> {
    return this.listed.toSet();
  }
}

export class ExpandedKeySet<Key = unknown> extends KeySetImpl<Key> {
  override addAll(): ExpandAllKeySet<Key> {
    return new ExpandAllKeySet();
  }
}

export class ExpandAllKeySet<Key = unknown> extends AllKeySetImpl<Key> {
  override clear(): ExpandedKeySet<Key> {
    return new ExpandedKeySet();
  }
}

export const KeySetUtils = {
  /** Returns the listed keys. If the set contains all keys except some, these are the exceptions. */
  toArray<Key>(keySet: KeySet<Key>): Key[] {
    return [...(keySet.isAddAll() ? keySet.deletedValues() : keySet.values())];
  },

  toKeySet<Key>(keys: readonly Key[]): KeySetImpl<Key> {
    return new KeySetImpl(keys);
  },
} as const;
