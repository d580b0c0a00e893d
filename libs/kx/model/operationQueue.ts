/** Runs operations one after another, so that none finds the unfinished work of another. */
export class OperationQueue {
  #lastOperation: Promise<unknown> | undefined;
  #count = 0;

  constructor(readonly onEmpty: () => void) {}

  /** If an operation fails, all operations that are queued behind it fail too. */
  async add<Result>(operation: () => Result | Promise<Result>): Promise<Result> {
    this.#count++;
    const result = this.#lastOperation ? this.#lastOperation.then(operation) : Promise.resolve().then(operation);
    this.#lastOperation = result;
    let hasSucceeded = false;
    try {
      const value = await result;
      hasSucceeded = true;
      return value;
    } finally {
      this.#count--;
      if (this.#count === 0) {
        this.#lastOperation = undefined;
        if (hasSucceeded) this.onEmpty();
      }
    }
  }

  /** Resolves when the queue is empty, even if operations have failed. */
  async whenEmpty(): Promise<void> {
    while (this.#lastOperation) await this.#lastOperation.catch(() => {});
  }
}
