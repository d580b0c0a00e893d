import { setImmediate as nextTurn } from 'node:timers/promises';
import type { HttpRequest, HttpResponse } from 'platform';

/** By this header, the server's log tells requests that arrived long after they were sent. */
export const lateHeader = 'x-late';

/** The phone's request, as the server's front passes it on. */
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
 * The way to the server, and the clock of the day. One thing happens on it at a time, when the phone has nothing left to
 * do. So the order of things does not depend on how fast the machine is.
 */
export class Line {
  #last: Promise<unknown> = Promise.resolve();
  /** By method, what befalls the phone while its next request of that kind is on the way. */
  readonly #mishaps = new Map<string, () => void>();
  /** Requests that the phone has given up, and that the server will still get. */
  readonly #late: HttpRequest[] = [];

  /** By what was asked, how the search service answered last. */
  readonly #indexed = new Map<unknown, HttpResponse>();

  constructor(
    private readonly server: string,
    /** What a faulty phone makes of its requests. */
    private readonly tamper: (request: HttpRequest) => HttpRequest = (request) => request,
  ) {}

  /** Does the work after all that was asked for before. */
  inTurn<T>(work: () => Promise<T>): Promise<T> {
    const done = this.#last.then(() => nextTurn()).then(work);
    this.#last = Promise.allSettled([done]);
    return done;
  }

  /** Lets a moment pass. */
  turn(): Promise<void> {
    return this.inTurn(async () => {});
  }

  send(intended: HttpRequest): Promise<HttpResponse> {
    const request = this.tamper(intended);
    return this.inTurn(() => {
      const { method = 'GET', url } = request;
      const mishap = url.includes('/crmRestApi/') && this.#mishaps.get(method);
      if (!mishap) return url.endsWith('/searchApi/search') ? this.#search(request) : forward(this.server, request);
      this.#mishaps.delete(method);
      this.#late.push(request);
      mishap();
      throw new Error('The phone has given up');
    });
  }

  /** The index lags behind the records: it answers as it should have the time before. */
  async #search(request: HttpRequest): Promise<HttpResponse> {
    const answer = await forward(this.server, request);
    const earlier = this.#indexed.get(request.data) ?? answer;
    this.#indexed.set(request.data, answer);
    return earlier;
  }

  /** The next such request arrives as late as can be: only when somebody waits for the server. Calling the result takes it back. */
  holdBack(method: string, mishap: () => void): () => void {
    this.#mishaps.set(method, mishap);
    return () => this.#mishaps.delete(method);
  }

  /** Resolves when the server has done all that was sent to it. */
  settle(): Promise<void> {
    return this.inTurn(async () => {
      // Nobody is left to hear how they end.
      for (const request of this.#late.splice(0)) {
        const headers = { ...request.headers, [lateHeader]: 'yes' };
        await Promise.allSettled([forward(this.server, { ...request, headers })]);
      }
    });
  }
}
