import { OpenRequests } from '../../connection/exchange.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { watchUser } from '../../runtime/watchUser.ts';

/** Connections that browsers have to a server. Further requests stand in line. */
const connections = 6;

/** Lists that are fetched at the same time while others need the line, too. */
const fewest = 3;

/** How soon a list of values is needed. Without any of these, somebody waits for it now. */
export interface ListNeed {
  /** Records go first. */
  readonly isAhead?: boolean | undefined;
  /** Cards leave out its codes until it is there, so that it goes before all others that are ahead. */
  readonly isMissed?: boolean | undefined;
}

/**
 * Fetches lists of values ahead of their use, and leaves connections to records: a record's page wants some twenty lists,
 * and its contacts would have to wait for them all.
 */
export class ListTurns {
  readonly #waiting = new Map<string, () => void>();
  readonly #missed = new Set<string>();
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
      this.#missed.delete(url);
      this.#startNext(this.#room);
    }
  }

  /** Begins with a list as soon as records leave room for it. */
  prefer(url: string): void {
    this.#missed.add(url);
    this.#startNext(fewest);
  }

  /** Begins with a list now, since somebody has come to wait for it. */
  hurry(url: string): void {
    const start = this.#waiting.get(url);
    if (!start) return;
    this.#waiting.delete(url);
    this.#open++;
    start();
  }

  /** Lists that can be open at the same time without keeping records from the line. */
  get #room(): number {
    const others = Math.max(0, this.runtime.get(OpenRequests).count - this.#open);
    return Math.max(fewest, connections - others);
  }

  #startNext(most: number): void {
    const isMissed = (url: string) => this.#missed.has(url);
    const waiting = [...this.#waiting.keys()];
    const start = (urls: readonly string[], limit: number) => {
      for (const url of urls.slice(0, Math.max(0, limit - this.#open))) this.hurry(url);
    };
    start(waiting.filter(isMissed), this.#room);
    start(
      waiting.filter((url) => !isMissed(url)),
      most,
    );
  }
}
