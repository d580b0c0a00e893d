import type { JsonObject } from './route.ts';

/** Frames waiting for a client without a socket. */
export class Mailbox {
  #frames: JsonObject[] = [];
  #arrived = () => {};

  put(frames: readonly JsonObject[]): void {
    this.#frames.push(...frames);
    if (frames.length > 0) this.#arrived();
  }

  /** Waits for frames until `over` is aborted. */
  async take(over: AbortSignal): Promise<readonly JsonObject[]> {
    if (this.#frames.length === 0 && !over.aborted) {
      await new Promise<void>((resolve) => {
        this.#arrived = resolve;
        over.addEventListener('abort', () => resolve(), { once: true });
      });
    }
    // A client that has left must not take frames with it.
    return over.aborted ? [] : this.#frames.splice(0);
  }
}
