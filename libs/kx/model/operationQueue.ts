/** Runs operations one after another, so that none finds the unfinished work of another. */
export class OperationQueue {
  #last: Promise<unknown> | undefined;
  #count = 0;

  constructor(readonly onEmpty: () => void) {}

  /** If an operation fails, all operations that are queued behind it fail too. */
  async add<Result>(operation: () => Result | Promise<Result>): Promise<Result> {
    this.#count++;
    const result = this.#last ? this.#last.then(operation) : Promise.resolve().then(operation);
    this.#last = result;
    let isDone = false;
    try {
      const value = await result;
      isDone = true;
      return value;
    } finally {
      this.#count--;
      if (this.#count === 0) {
        this.#last = undefined;
        if (isDone) this.onEmpty();
      }
    }
  }

  /** Resolves when the queue is empty, even if operations have failed. */
  async whenEmpty(): Promise<void> {
    while (this.#last) await this.#last.catch(() => {});
  }
}
