import { Logger } from '../../kernel/logger.ts';

/** Combines page requests from the same task, and turns only to the last page. */
export class PageRequests {
  #latest = 0;
  #pending: Promise<boolean> | undefined;
  #isDropped = false;

  constructor(private readonly turn: (page: number) => Promise<unknown>) {}

  /** Resolves to true if the data turned to the page. Never rejects: errors are logged. */
  request(page: number): Promise<boolean> {
    this.#latest = page;
    this.#pending ??= this.#run();
    return this.#pending;
  }

  /** Ignores the next request. */
  dropNext(): void {
    this.#isDropped = true;
  }

  async #run(): Promise<boolean> {
    // More requests may follow in the same task.
    await Promise.resolve();
    this.#pending = undefined;
    const isDropped = this.#isDropped;
    this.#isDropped = false;
    if (isDropped) return false;
    try {
      await this.turn(this.#latest);
      return true;
    } catch (error) {
      // The promise is rejected without a reason if a listener keeps the current page.
      if (error !== undefined) Logger.error('Failed to turn the page of the paging control:', error);
      return false;
    }
  }
}
