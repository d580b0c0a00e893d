/**
 * Gives the kernel access to something in a higher layer, which it must not import. That layer calls `provide` when it
 * loads.
 */
export class Hook<T> {
  #current: T;

  constructor(fallback: T) {
    this.#current = fallback;
  }

  get current(): T {
    return this.#current;
  }

  /** Sets the value. Returns a function that restores the previous one. */
  provide(value: T): () => void {
    const previous = this.#current;
    this.#current = value;
    return () => {
      this.#current = previous;
    };
  }
}

/**
 * Delivers pending property changes, so that a page isn't considered ready before the work that they start has ended.
 */
export const deliverBindingUpdates = new Hook<() => void>(() => {});
