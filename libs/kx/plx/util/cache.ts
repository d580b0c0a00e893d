/** A map that forgets what was written longest ago. Reading a value does not keep it. */
export class Cache<Key, Value> {
  readonly #values = new Map<Key, Value>();
  readonly #maxSize: number;
  readonly #targetSize: number;

  /** With more than `maxSize` values the oldest go at once, so that `targetSize` and the one just written stay. */
  constructor(maxSize: number, targetSize = Math.floor(maxSize / 2)) {
    this.#maxSize = maxSize;
    this.#targetSize = targetSize;
  }

  get(key: Key): Value | undefined {
    return this.#values.get(key);
  }

  put(key: Key, value: Value): void {
    this.#values.delete(key);
    this.#values.set(key, value);
    if (this.#values.size <= this.#maxSize) return;
    let excess = this.#maxSize - this.#targetSize;
    for (const oldest of this.#values.keys()) {
      if (excess-- <= 0) break;
      this.#values.delete(oldest);
    }
  }
}
