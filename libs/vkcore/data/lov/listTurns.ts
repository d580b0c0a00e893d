import { OpenRequests } from '../../connection/exchange.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { watchUser } from '../../runtime/watchUser.ts';

/** Connections that browsers have to a server. Further requests stand in line. */
const connections = 6;

/** Lists that are fetched at the same time while others need the line, too. */
const fewest = 3;

/**
 * Fetches lists of values ahead of their use, and leaves connections to records: a record's page wants some twenty lists,
 * and its contacts would have to wait for them all.
 */
export class ListTurns {
  readonly #waiting = new Map<string, () => void>();
  #open = 0;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): ListTurns {
    return Runtime.current.getOfUser(ListTurns);
  }

  /** Fetches the list at an address once it is its turn. */
  async take<T>(url: string, fetch: () => Promise<T>): Promise<T> {
    const throwIfLeft = watchUser();
    const turn = new Promise<void>((start) => this.#waiting.set(url, start));
    // The screen that wants the lists may be about to ask for its records.
    this.#startNext(fewest);
    await turn;
    try {
      throwIfLeft();
      return await fetch();
    } finally {
      this.#open--;
      const others = this.runtime.get(OpenRequests).count - this.#open;
      this.#startNext(Math.max(fewest, connections - others));
    }
  }

  /** Begins with a list now, since somebody has come to wait for it. */
  hurry(url: string): void {
    const start = this.#waiting.get(url);
    if (!start) return;
    this.#waiting.delete(url);
    this.#open++;
    start();
  }

  #startNext(most: number): void {
    for (const url of [...this.#waiting.keys()].slice(0, Math.max(0, most - this.#open))) this.hurry(url);
  }
}
