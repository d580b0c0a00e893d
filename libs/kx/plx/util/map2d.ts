/** Map with two keys for each value. */
export class Map2D<First, Second, Value> {
  readonly #maps = new Map<First, Map<Second, Value>>();

  get(first: First, second: Second): Value | undefined {
    return this.#maps.get(first)?.get(second);
  }

  /** Returns the previous value. */
  put(first: First, second: Second, value: Value): Value | undefined {
    const map = this.#maps.get(first) ?? new Map<Second, Value>();
    const previous = map.get(second);
    this.#maps.set(first, map.set(second, value));
    return previous;
  }
}
