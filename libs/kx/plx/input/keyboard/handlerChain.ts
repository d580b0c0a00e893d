/** Offers keys to one handler after another, starting with the one that handled the last key. */
export class HandlerChain<Handler> {
  readonly #handlers: Handler[];
  #at = -1;

  constructor(first: Handler) {
    this.#handlers = [first];
  }

  get current(): Handler | undefined {
    return this.#handlers[this.#at];
  }

  addAt(handler: Handler, index: number): void {
    if (index > this.#handlers.length) return;
    this.#handlers.splice(index, 0, handler);
    if (index <= this.#at) this.#at++;
  }

  remove(handler: Handler): void {
    const index = this.#handlers.lastIndexOf(handler);
    if (index < 0) return;
    this.#handlers.splice(index, 1);
    if (index <= this.#at && this.#at > 0) this.#at--;
  }

  setCurrent(handler: Handler): void {
    const index = this.#handlers.lastIndexOf(handler);
    if (index >= 0) this.#at = index;
  }

  /** Makes the next key start at the first or last handler again. */
  leave(): void {
    this.#at = -1;
  }

  /** Returns whether a handler took the key. */
  pass(isBackwards: boolean, take: (handler: Handler) => boolean): boolean {
    const start = isBackwards ? this.#handlers.length - 1 : 0;
    const step = isBackwards ? -1 : 1;
    for (let at = this.current === undefined ? start : this.#at; ; at += step) {
      const handler = this.#handlers[at];
      if (handler === undefined) return false;
      if (!take(handler)) continue;
      this.setCurrent(handler);
      return true;
    }
  }
}
