/** Offers keys to one handler after another, starting with the one that handled the last key. */
export class HandlerChain<Handler> {
  readonly #handlers: Handler[];
  #currentIndex = -1;

  constructor(first: Handler) {
    this.#handlers = [first];
  }

  get current(): Handler | undefined {
    return this.#handlers[this.#currentIndex];
  }

  addAt(handler: Handler, index: number): void {
    if (index > this.#handlers.length) return;
    this.#handlers.splice(index, 0, handler);
    if (index <= this.#currentIndex) this.#currentIndex++;
  }

  remove(handler: Handler): void {
    const index = this.#handlers.lastIndexOf(handler);
    if (index < 0) return;
    this.#handlers.splice(index, 1);
    if (index <= this.#currentIndex && this.#currentIndex > 0) this.#currentIndex--;
  }

  setCurrent(handler: Handler): void {
    const index = this.#handlers.lastIndexOf(handler);
    if (index >= 0) this.#currentIndex = index;
  }

  /** Makes the next key start at the first or last handler again. */
  reset(): void {
    this.#currentIndex = -1;
  }

  /** Returns whether a handler has handled the key. */
  offerKey(isBackwards: boolean, handleKey: (handler: Handler) => boolean): boolean {
    const start = isBackwards ? this.#handlers.length - 1 : 0;
    const step = isBackwards ? -1 : 1;
    for (let index = this.current === undefined ? start : this.#currentIndex; ; index += step) {
      const handler = this.#handlers[index];
      if (handler === undefined) return false;
      if (!handleKey(handler)) continue;
      this.setCurrent(handler);
      return true;
    }
  }
}
