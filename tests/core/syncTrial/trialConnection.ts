import { setImmediate as nextTurn } from 'node:timers/promises';
import type { HttpRequest, HttpResponse } from 'platform';

/** Marks requests in the server's log that arrived long after they were sent. */
export const lateHeader = 'x-late';

/** Forwards the phone's request, like a proxy in front of the server. */
async function forward(server: string, { url, method = 'GET', headers, data }: HttpRequest): Promise<HttpResponse> {
  const { host, pathname, search } = new URL(url);
  const response = await fetch(server + pathname + search, {
    method,
    headers: { ...headers, 'x-forwarded-host': host, 'x-forwarded-proto': 'https' },
    ...(typeof data === 'string' && { body: data }),
  });
  const { status, statusText } = response;
  return { status, statusText, headers: Object.fromEntries(response.headers), data: await response.text() };
}

/**
 * The connection to the server, which also controls the order of events. Only one thing happens at a time, when the
 * phone has nothing left to do, so the order doesn't depend on the speed of the machine.
 */
export class TrialConnection {
  #last: Promise<unknown> = Promise.resolve();
  /** What happens to the phone while its next request is being sent, by the method of that request. */
  readonly #mishaps = new Map<string, () => void>();
  /** Requests that the phone has given up, but that the server will still receive. */
  readonly #late: HttpRequest[] = [];

  /** The search service's previous answers, by request body. */
  readonly #indexed = new Map<unknown, HttpResponse>();

  constructor(
    private readonly server: string,
    /** Changes requests, to simulate a faulty phone. */
    private readonly tamper: (request: HttpRequest) => HttpRequest = (request) => request,
  ) {}

  /** Runs `work` after everything that was requested before. */
  runInOrder<T>(work: () => Promise<T>): Promise<T> {
    const done = this.#last.then(() => nextTurn()).then(work);
    this.#last = Promise.allSettled([done]);
    return done;
  }

  /** Waits until everything requested before is done. */
  waitForTurn(): Promise<void> {
    return this.runInOrder(async () => {});
  }

  send(intended: HttpRequest): Promise<HttpResponse> {
    const request = this.tamper(intended);
    return this.runInOrder(() => {
      const { method = 'GET', url } = request;
      const mishap = url.includes('/crmRestApi/') && this.#mishaps.get(method);
      if (!mishap) return url.endsWith('/searchApi/search') ? this.#search(request) : forward(this.server, request);
      this.#mishaps.delete(method);
      this.#late.push(request);
      mishap();
      throw new Error('The phone has given up the request');
    });
  }

  /** Simulates an outdated search index by returning the previous answer to the same search. */
  async #search(request: HttpRequest): Promise<HttpResponse> {
    const answer = await forward(this.server, request);
    const earlier = this.#indexed.get(request.data) ?? answer;
    this.#indexed.set(request.data, answer);
    return earlier;
  }

  /**
   * Delays the next request with this method until `settle` is called, and runs `mishap` when the phone sends it.
   * Calling the result cancels this.
   */
  delayNext(method: string, mishap: () => void): () => void {
    this.#mishaps.set(method, mishap);
    return () => this.#mishaps.delete(method);
  }

  /** Resolves when the server has processed all requests, including delayed ones. */
  settle(): Promise<void> {
    return this.runInOrder(async () => {
      // Nobody waits for these answers any more.
      for (const request of this.#late.splice(0)) {
        const headers = { ...request.headers, [lateHeader]: 'yes' };
        await Promise.allSettled([forward(this.server, { ...request, headers })]);
      }
    });
  }
}
