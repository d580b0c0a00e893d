import { Logger } from '../../kernel/logger.ts';

/** Combines page requests from the same task, and turns only to the page that was requested last. */
export class PageRequests {
  #latestPage = 0;
  #pending: Promise<boolean> | undefined;
  #ignoresNext = false;

  constructor(private readonly turn: (page: number) => Promise<unknown>) {}

  /** Resolves to true if the data turned to the page. Never rejects: errors are logged. */
  request(page: number): Promise<boolean> {
    this.#latestPage = page;
    this.#pending ??= this.#run();
    return this.#pending;
  }

  /** Drops the pending request. If there is none, drops the next one. */
  ignoreNext(): void {
    this.#ignoresNext = true;
  }

  async #run(): Promise<boolean> {
    // More requests may follow in the same task.
    await Promise.resolve();
    this.#pending = undefined;
    const isDropped = this.#ignoresNext;
    this.#ignoresNext = false;
    if (isDropped) return false;
    try {
      await this.turn(this.#latestPage);
      return true;
    } catch (error) {
      // The promise is rejected without a reason if a listener keeps the current page.
      if (error !== undefined) Logger.error('Failed to turn the page of the paging control:', error);
      return false;
    }
  }
}
