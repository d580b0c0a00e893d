/** Runs one operation after the other, so that none finds another one's work half done. */
export class OperationQueue {
  #last: Promise<unknown> | undefined;
  #count = 0;

  constructor(readonly onEmpty: () => void) {}

  /** Behind one that fails, the others fail too, until the queue is empty. */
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

  /** Settles when nothing is left to do, whatever came of it. */
  async whenEmpty(): Promise<void> {
    while (this.#last) await this.#last.catch(() => {});
  }
}
