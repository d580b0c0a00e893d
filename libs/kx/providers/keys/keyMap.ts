import { KeyIndex } from './keyIndex.ts';

/** A map whose keys are the same when they hold the same. An entry stays under the key that it first came with. */
export class KeyMap<Key, Value> implements Map<Key, Value> {
  readonly #map: Map<Key, Value>;
  readonly #index: KeyIndex<Key>;

  /** A native map is kept and written into. */
  constructor(entries: Iterable<readonly [Key, Value]> = []) {
    this.#map = entries instanceof Map ? entries : new Map();
    this.#index = new KeyIndex(this.#map);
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
    const held = this.#index.resolve(key);
    if (!this.#map.has(held)) this.#index.add(held);
    this.#map.set(held, value);
    return this;
  }

  delete(key: Key): boolean {
    const held = this.#index.resolve(key);
    if (!this.#map.delete(held)) return false;
    this.#index.delete(held);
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
