import type { JsonObject } from './route.ts';

/** What waits for a client that has to ask for it. */
export class Mailbox {
  #frames: JsonObject[] = [];
  #arrived = () => {};

  put(frames: readonly JsonObject[]): void {
    this.#frames.push(...frames);
    if (frames.length > 0) this.#arrived();
  }

  /** Waits until there is something, or the wait is over. */
  async take(over: AbortSignal): Promise<readonly JsonObject[]> {
    if (this.#frames.length === 0 && !over.aborted) {
      await new Promise<void>((resolve) => {
        this.#arrived = resolve;
        over.addEventListener('abort', () => resolve(), { once: true });
      });
    }
    // Who has left takes nothing along.
    return over.aborted ? [] : this.#frames.splice(0);
  }
}
