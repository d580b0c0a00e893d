import { createTaskQueue, type HttpRequest, type HttpResponse } from 'platform';
import { currentConnection } from '../connection/connection.ts';
import { aroundRequest } from '../connection/exchange.ts';
import { ServiceAddresses } from '../connection/serviceAddresses.ts';
import { countWritesInFlight } from '../data/writes/serverWrites.ts';
import { watchWrites } from '../data/writes/staleReads.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { passTime } from '../runtime/wait.ts';

/** Milliseconds without any request before priming sends its next one. */
const pause = 50;

/** Resolves when the promise has settled, or when `over` is aborted. */
function settled(promise: Promise<unknown>, over: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      over.removeEventListener('abort', finish);
      resolve();
    };
    over.addEventListener('abort', finish);
    promise.then(finish, finish);
  });
}

/** Whether a request only reads. Queries to the search service and GraphQL are POST requests. */
function onlyReads({ method, url }: HttpRequest): boolean {
  if (method === 'GET') return true;
  const addresses = new ServiceAddresses(currentConnection());
  return url === `${addresses.getSearchUrl()}/search` || url === addresses.getGraphQLBaseUrl();
}

/**
 * Lets priming use the connection only when the user doesn't need it: one step at a time, while no other request is
 * open.
 */
export class IdleConnection {
  readonly #open = new Set<Promise<unknown>>();
  #sent = 0;
  readonly #takeTurn = createTaskQueue();
  /** Aborts the requests of the current step, as if the connection had dropped. */
  #drop: AbortController | undefined;
  #wasInterrupted = () => false;
  #isRefused = false;

  constructor(private readonly runtime: Runtime) {
    runtime.fill(aroundRequest, (send, request) => this.#watch(send, request));
  }

  /**
   * Whether a write has finished during the current step. The step's answers may then be older than the stored data.
   */
  get isOutdated(): boolean {
    return this.#wasInterrupted();
  }

  /** Whether the server has rejected the session's credentials during the current step. */
  get isRefused(): boolean {
    return this.#isRefused;
  }

  /**
   * Runs a step when the connection is free, and repeats it if a write has finished in the meantime. Rejects without
   * starting it if `over` is aborted.
   */
  runStep<T>(step: () => Promise<T>, over: AbortSignal): Promise<T> {
    return this.#takeTurn(async () => {
      let result: T;
      do {
        await this.#untilQuiet(over);
        this.#drop = new AbortController();
        this.#isRefused = false;
        this.#wasInterrupted = watchWrites(this.runtime);
        result = await step().finally(() => {
          this.#drop = undefined;
        });
      } while (this.isOutdated);
      return result;
    });
  }

  /**
   * Drops the answers to the current step, so that it ends at once and stores nothing. Its requests can't be
   * distinguished from other reads sent during the step, so these fail, too. Writes continue, and so do reads that are
   * sent while a write is in flight.
   */
  dropAnswers(): void {
    this.#drop?.abort(new Error('The session has ended'));
  }

  async #untilQuiet(over: AbortSignal): Promise<void> {
    over.throwIfAborted();
    let sent: number;
    do {
      sent = this.#sent;
      await settled(Promise.allSettled(this.#open), over);
      over.throwIfAborted();
      await this.runtime.read(passTime)(pause, over);
      over.throwIfAborted();
    } while (sent !== this.#sent);
  }

  async #watch(send: () => Promise<HttpResponse>, details: HttpRequest): Promise<HttpResponse> {
    const mayBeOfStep = this.#drop && countWritesInFlight(this.runtime) === 0 && onlyReads(details);
    const dropped = mayBeOfStep ? this.#drop?.signal : undefined;
    dropped?.throwIfAborted();
    const request = send();
    const waiting = dropped ? settled(request, dropped) : request;
    this.#sent++;
    this.#open.add(waiting);
    await waiting.finally(() => this.#open.delete(waiting));
    dropped?.throwIfAborted();
    const response = await request;
    if (mayBeOfStep && response.status === 401) this.#isRefused = true;
    return response;
  }
}
