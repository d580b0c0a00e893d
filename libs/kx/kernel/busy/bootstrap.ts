import { Deferred } from '../deferred.ts';

declare global {
  /** Set to true by an application that reports the end of its own start. Must be set before the framework loads. */
  var kx_whenReady: boolean | undefined;
}

/** Start of the application. The page only counts as ready when the start is complete. */
export class Bootstrap {
  readonly #completion = new Deferred<void>();
  #ready = false;

  constructor(pending: boolean) {
    if (!pending) this.complete();
  }

  complete(): void {
    this.#ready = true;
    this.#completion.resolve();
  }

  isReady(): boolean {
    return this.#ready;
  }

  whenReady(): Promise<void> {
    return this.#completion.promise;
  }
}

export const applicationBootstrap = new Bootstrap(globalThis.kx_whenReady === true);
