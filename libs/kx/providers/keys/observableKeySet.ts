/*
 * Holds a key set as an observable's value and changes it through chainable methods. Each asks the
 * current set for a changed one and assigns it, so sets read earlier stay as they were.
 */
import { Observable } from '../../observable/index.ts';
import { ExpandedKeySet, type KeySet, KeySetImpl } from './keySet.ts';

/** Observable with the current key set. Its methods replace the key set with a changed one. */
export class ObservableKeySet<Key = unknown> extends Observable<KeySet<Key>> {
  constructor(keySet: KeySet<Key> = new KeySetImpl()) {
    super(keySet);
  }

  add(keys: Iterable<Key>): this {
    return this.#setKeys(this.peek().add(keys));
  }

  delete(keys: Iterable<Key>): this {
    return this.#setKeys(this.peek().delete(keys));
  }

  addAll(): this {
    return this.#setKeys(this.peek().addAll());
  }

  clear(): this {
    return this.#setKeys(this.peek().clear());
  }

  #setKeys(keySet: KeySet<Key>): this {
    this.value = keySet;
    return this;
  }
}

/**
 * The class of the default set decides which classes `addAll` and `clear` switch between.
 */
export class ObservableExpandedKeySet<Key = unknown> extends ObservableKeySet<Key> {
  constructor(keySet: KeySet<Key> = new ExpandedKeySet()) {
    super(keySet);
  }
}
