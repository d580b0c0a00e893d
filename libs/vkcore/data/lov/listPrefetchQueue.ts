import { OpenRequests } from '../../connection/exchange.ts';
import { createUserCheck } from '../../runtime/createUserCheck.ts';
import { Runtime } from '../../runtime/runtime.ts';

/** Maximum number of connections that browsers open to one server. Further requests have to wait. */
const connections = 6;

/** Number of lists to fetch at the same time while other requests need connections too. */
const minParallelLists = 3;

/** Priority of a list of values. By default, somebody is already waiting for it. */
export interface ListPriority {
  /** True for a list that is prefetched. Requests for records come first. */
  readonly isPrefetched?: boolean | undefined;
  /** True if cards hide the codes of this list until it's loaded. It comes before other prefetched lists. */
  readonly isNeededByCards?: boolean | undefined;
}

/**
 * Prefetches lists of values, but leaves connections free for records. A record's screen needs about twenty lists, and
 * its contacts would otherwise have to wait for all of them.
 */
export class ListPrefetchQueue {
  readonly #queuedStarts = new Map<string, () => void>();
  readonly #prioritized = new Set<string>();
  #runningCount = 0;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): ListPrefetchQueue {
    return Runtime.current.getOfUser(ListPrefetchQueue);
  }

  /** Waits for the list's turn, and then fetches it. */
  async enqueue<T>(url: string, fetch: () => Promise<T>): Promise<T> {
    const throwIfUserChanged = createUserCheck();
    const turn = new Promise<void>((start) => this.#queuedStarts.set(url, start));
    // Don't use all connections: the screen may be about to request its records.
    this.#startNext(minParallelLists);
    await turn;
    try {
      throwIfUserChanged();
      return await fetch();
    } finally {
      this.#runningCount--;
      this.#prioritized.delete(url);
      this.#startNext(this.#freeConnections);
    }
  }

  /** Fetches a list as soon as the requests for records leave a connection free. */
  prioritize(url: string): void {
    this.#prioritized.add(url);
    this.#startNext(minParallelLists);
  }

  /** Fetches a list immediately, because somebody is waiting for it now. */
  fetchNow(url: string): void {
    const start = this.#queuedStarts.get(url);
    if (!start) return;
    this.#queuedStarts.delete(url);
    this.#runningCount++;
    start();
  }

  /** Number of lists that can be fetched at the same time without blocking requests for records. */
  get #freeConnections(): number {
    const others = Math.max(0, this.runtime.get(OpenRequests).count - this.#runningCount);
    return Math.max(minParallelLists, connections - others);
  }

  #startNext(maxOthers: number): void {
    const isPrioritized = (url: string) => this.#prioritized.has(url);
    const waiting = [...this.#queuedStarts.keys()];
    const start = (urls: readonly string[], limit: number) => {
      for (const url of urls.slice(0, Math.max(0, limit - this.#runningCount))) this.fetchNow(url);
    };
    start(waiting.filter(isPrioritized), this.#freeConnections);
    start(
      waiting.filter((url) => !isPrioritized(url)),
      maxOthers,
    );
  }
}
