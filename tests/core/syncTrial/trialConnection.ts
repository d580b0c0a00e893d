import { setImmediate as nextTurn } from 'node:timers/promises';
import type { HttpRequest, HttpResponse } from 'platform';

/** Marks requests in the server's log that arrived long after they were sent. */
export const lateHeader = 'x-late';

/** Something that happens to the phone while its next request is being sent. */
interface Mishap {
  happen(): void;
  /** The phone still gets the answer, after it has given up waiting. */
  readonly isAnswered: boolean;
}

/** A request that the server receives late. */
interface LateRequest {
  readonly request: HttpRequest;
  answer?(response: Promise<HttpResponse>): void;
}

/** Maximum number of other events until the server has processed a slow save. */
const slowTurns = 30;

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
  /** By the method of the request. */
  readonly #mishaps = new Map<string, Mishap>();
  /** Requests that the phone has given up, but that the server will still receive. */
  readonly #late: LateRequest[] = [];
  /** Ends the phone's waits for answers. */
  readonly #timeouts = new Set<() => void>();
  /** The times at which records were last changed, as the phone sees them, by the server's actual times. */
  readonly #dates = new Map<string, string>();
  #serverAhead = 0;
  #searchCount = 0;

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

  async send(intended: HttpRequest): Promise<HttpResponse> {
    const request = this.tamper(intended);
    // Wrapped in an object, because a bare promise would make other requests wait for the slow answer.
    const { answer } = await this.runInOrder(async () => {
      const { method = 'GET', url } = request;
      const mishap = url.includes('/crmRestApi/') && this.#mishaps.get(method);
      if (!mishap) return { answer: await this.#forward(request) };
      this.#mishaps.delete(method);
      const slowAnswer = new Promise<HttpResponse>((answer) => {
        this.#late.push({ request, ...(mishap.isAnswered && { answer }) });
      });
      mishap.happen();
      if (!mishap.isAnswered) throw new Error('The phone has given up the request');
      void this.#answerLater();
      return { answer: slowAnswer };
    });
    return answer;
  }

  async #answerLater(): Promise<void> {
    for (let turns = 0; turns < slowTurns; turns++) await this.waitForTurn();
    await this.settle();
  }

  /** Lets the server's clock jump. Later changes of records get a wrong time. */
  jumpServerClock(hours: number): void {
    this.#serverAhead += hours * 3_600_000;
  }

  async #forward(request: HttpRequest): Promise<HttpResponse> {
    const isSearch = request.url.endsWith('/searchApi/search');
    const answer = isSearch ? await this.#search(request) : await forward(this.server, request);
    const data = String(answer.data).replace(/(?<="LastUpdateDate":")[^"]+/g, (date) => this.#toServerDate(date));
    // Some search services don't know when a record was changed.
    const lacksDates = isSearch && this.#searchCount++ % 3 === 0;
    return { ...answer, data: lacksDates ? data.replaceAll('"LastUpdateDate":', '"Unused":') : data };
  }

  #toServerDate(date: string): string {
    const known = this.#dates.get(date);
    if (known) return known;
    const shown = new Date(Date.parse(date) + this.#serverAhead).toISOString().replace('Z', '+00:00');
    this.#dates.set(date, shown);
    return shown;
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
   * Returns a function that cancels this.
   */
  delayNext(method: string, mishap: () => void): () => void {
    return this.#schedule(method, { happen: mishap, isAnswered: false });
  }

  /** Makes the next request with this method take longer than the phone waits. Returns a function that cancels this. */
  slowNext(method: string): () => void {
    const happen = () => {
      for (const giveUp of this.#timeouts) giveUp();
    };
    return this.#schedule(method, { happen, isAnswered: true });
  }

  #schedule(method: string, mishap: Mishap): () => void {
    this.#mishaps.set(method, mishap);
    return () => this.#mishaps.delete(method);
  }

  /** Resolves when the phone has waited too long for an answer, or when `done` is aborted. */
  untilTimeout(done: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const giveUp = () => {
        this.#timeouts.delete(giveUp);
        resolve();
      };
      this.#timeouts.add(giveUp);
      done.addEventListener('abort', giveUp);
    });
  }

  /** Resolves when the server has processed all requests, including delayed ones. */
  settle(): Promise<void> {
    return this.runInOrder(async () => {
      for (const { request, answer } of this.#late.splice(0)) {
        const headers = { ...request.headers, [lateHeader]: 'yes' };
        const response = this.#forward({ ...request, headers });
        answer?.(response);
        await Promise.allSettled([response]);
      }
    });
  }
}
