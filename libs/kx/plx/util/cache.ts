/** Map of limited size that drops the values written longest ago. Reading a value doesn't keep it longer. */
export class Cache<Key, Value> {
  readonly #values = new Map<Key, Value>();
  readonly #maxSize: number;
  readonly #targetSize: number;

  /**
   * If there are more than `maxSize` values, drops the oldest ones, so that `targetSize` values and the new one remain.
   */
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
