export interface FetchEventLike {
  readonly request: Request;
  readonly isAnswered?: boolean;
  respondWith(answer: Promise<Response> | (() => Response | Promise<Response>)): void;
}

export type FetchListener = (event: FetchEventLike) => unknown;

/** A request that a listener can answer. */
export class PersistenceFetchEvent implements FetchEventLike {
  readonly isReload = false;
  readonly clientId = null;
  readonly client = null;
  isAnswered = false;
  #resolve: (answer: Response | Promise<Response>) => void = () => {};
  /** Settles with the first answer. */
  readonly response = new Promise<Response>((resolve) => {
    this.#resolve = resolve;
  });

  constructor(readonly request: Request) {
    const { signal } = request;
    signal.addEventListener('abort', () => this.respondWith(() => Promise.reject(signal.reason)), { once: true });
  }

  respondWith(answer: Promise<Response> | (() => Response | Promise<Response>)): void {
    if (typeof answer !== 'function' && !(answer instanceof Promise)) return;
    if (this.isAnswered) return;
    this.isAnswered = true;
    this.#resolve(typeof answer === 'function' ? answer() : answer);
  }
}

interface Entry {
  readonly type: string;
  readonly listener: FetchListener;
}

/** The listeners for requests to certain URLs. */
export class PersistenceRegistration {
  readonly scope: RegExp;
  readonly #unregister: (registration: PersistenceRegistration) => boolean;
  #entries: readonly Entry[] = [];

  /** `scope` is a pattern for any part of a URL. Without it, the registration applies to all URLs. */
  constructor(scope: string | RegExp | undefined, unregister: (registration: PersistenceRegistration) => boolean) {
    this.scope = new RegExp(scope ?? '');
    this.#unregister = unregister;
  }

  addEventListener(type: string, listener: FetchListener): void {
    this.#entries = [...this.#entries, { type: type.toLowerCase(), listener }];
  }

  matches(url: string): boolean {
    return url.search(this.scope) >= 0;
  }

  get fetchListeners(): readonly FetchListener[] {
    return this.#entries.filter(({ type }) => type === 'fetch').map(({ listener }) => listener);
  }

  /** Returns whether it was registered. */
  async unregister(): Promise<boolean> {
    return this.#unregister(this);
  }
}
