import { KeyIndex } from './keyIndex.ts';

/** Finds the stored key that equals a given one. */
export class KeyLookup<Key = unknown> {
  /** Returned by `get` if there is no equal key. Each lookup has a different object. */
  readonly NOT_A_KEY: object = {};
  #keys = new Set<Key>();
  #index = new KeyIndex(this.#keys);

  constructor(initialKeys?: readonly Key[]) {
    this.InitializeWithKeys(initialKeys);
  }

  get(key: Key): Key | object {
    const storedKey = this.#index.resolve(key);
    return this.#keys.has(storedKey) ? storedKey : this.NOT_A_KEY;
  }

  has(key: Key): boolean {
    return this.get(key) !== this.NOT_A_KEY;
  }

  InitializeWithKeys(keys: Iterable<Key> = []): void {
    this.#keys = new Set(keys);
    this.#index = new KeyIndex(this.#keys);
    for (const key of this.#keys) this.#index.add(key);
  }
}
