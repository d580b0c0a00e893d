import { Deferred } from '../deferred.ts';

declare global {
  /** Set by an application, before the framework loads, that says itself when it has started. */
  var kx_whenReady: boolean | undefined;
}

/** The start of the application, which every wait for a ready page includes. */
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
