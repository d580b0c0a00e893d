import { Logger } from '../../kernel/logger.ts';

/** Turns to the last one of the pages that are asked for in one go. */
export class PageRequests {
  #latest = 0;
  #pending: Promise<boolean> | undefined;
  #isDropped = false;

  constructor(private readonly turn: (page: number) => Promise<unknown>) {}

  /** Whether the data went there. A failure is logged. */
  request(page: number): Promise<boolean> {
    this.#latest = page;
    this.#pending ??= this.#run();
    return this.#pending;
  }

  /** Leaves the next request without effect. */
  dropNext(): void {
    this.#isDropped = true;
  }

  async #run(): Promise<boolean> {
    // Others may follow in the same task.
    await Promise.resolve();
    this.#pending = undefined;
    const isDropped = this.#isDropped;
    this.#isDropped = false;
    if (isDropped) return false;
    try {
      await this.turn(this.#latest);
      return true;
    } catch (error) {
      // Without a reason, a listener keeps the page.
      if (error !== undefined) Logger.error('The paging control could not turn the page:', error);
      return false;
    }
  }
}
