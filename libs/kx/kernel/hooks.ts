/** Something that the kernel needs of a folder above it, which it may not import. That folder fills it when it loads. */
export class Hook<T> {
  #current: T;

  constructor(fallback: T) {
    this.#current = fallback;
  }

  get current(): T {
    return this.#current;
  }

  /** Returns a function that restores the one before. */
  fill(value: T): () => void {
    const before = this.#current;
    this.#current = value;
    return () => {
      this.#current = before;
    };
  }
}

/** Writes the property changes that wait, so that what they begin counts before a page is called ready. */
export const deliverBindingUpdates = new Hook<() => void>(() => {});
