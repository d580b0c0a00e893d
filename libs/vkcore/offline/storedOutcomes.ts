import { Runtime } from '../runtime/runtime.ts';

/** Tracks when accepted writes leave the queue, and the server's version of their records is stored. */
export class StoredOutcomes {
  #count = 0;
  readonly #running = new Set<Promise<unknown>>();

  static get current(): StoredOutcomes {
    return Runtime.current.get(StoredOutcomes);
  }

  track<T>(storing: Promise<T>): Promise<T> {
    this.#running.add(storing);
    return storing.finally(() => {
      this.#running.delete(storing);
      this.#count++;
    });
  }

  /**
   * Returns a function that tells whether an outcome was stored since. A record that was read before, and a queue that
   * was read afterwards, then both lack the write. Waits for outcomes that are being stored.
   */
  watch(): () => Promise<boolean> {
    const before = this.#count;
    return async () => {
      await Promise.allSettled(this.#running);
      return this.#count !== before;
    };
  }
}
