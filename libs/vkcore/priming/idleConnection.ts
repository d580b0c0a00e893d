import { createTaskQueue, type HttpRequest, type HttpResponse } from 'platform';
import { currentConnection } from '../connection/connection.ts';
import { aroundRequest } from '../connection/exchange.ts';
import { ServiceAddresses } from '../connection/serviceAddresses.ts';
import { countWritesInFlight } from '../data/writes/serverWrites.ts';
import { watchWrites } from '../data/writes/staleReads.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { passTime } from '../runtime/wait.ts';

/** Milliseconds without any request before priming sends its next one. */
const idleTime = 50;

/** Resolves when the promise has settled, or when the signal is aborted. */
function waitUntilSettled(promise: Promise<unknown>, aborted: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      aborted.removeEventListener('abort', finish);
      resolve();
    };
    aborted.addEventListener('abort', finish);
    promise.then(finish, finish);
  });
}

/**
 * Whether a request only reads. This includes queries to the search service and GraphQL, although they are POST
 * requests.
 */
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
  readonly #openRequests = new Set<Promise<unknown>>();
  #sentCount = 0;
  readonly #enqueue = createTaskQueue();
  /** Aborts the requests of the current step, as if the connection had dropped. */
  #stepAbort: AbortController | undefined;
  #hasWriteFinished = () => false;
  #isRefused = false;

  constructor(private readonly runtime: Runtime) {
    runtime.provide(aroundRequest, (send, request) => this.#watch(send, request));
  }

  /**
   * Whether a write has finished during the current step. The step's answers may then be older than the stored data.
   */
  get isOutdated(): boolean {
    return this.#hasWriteFinished();
  }

  /** Whether the server has rejected the session's credentials during the current step. */
  get isRefused(): boolean {
    return this.#isRefused;
  }

  /**
   * Runs a step when the connection is free, and repeats it if a write has finished in the meantime. Rejects without
   * starting it if `runEnded` is aborted.
   */
  runStep<T>(step: () => Promise<T>, runEnded: AbortSignal): Promise<T> {
    return this.#enqueue(async () => {
      let result: T;
      do {
        await this.#waitUntilIdle(runEnded);
        this.#stepAbort = new AbortController();
        this.#isRefused = false;
        this.#hasWriteFinished = watchWrites(this.runtime);
        result = await step().finally(() => {
          this.#stepAbort = undefined;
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
    this.#stepAbort?.abort(new Error('The session has ended'));
  }

  async #waitUntilIdle(runEnded: AbortSignal): Promise<void> {
    runEnded.throwIfAborted();
    let sentCount: number;
    do {
      sentCount = this.#sentCount;
      await waitUntilSettled(Promise.allSettled(this.#openRequests), runEnded);
      runEnded.throwIfAborted();
      await this.runtime.read(passTime)(idleTime, runEnded);
      runEnded.throwIfAborted();
    } while (sentCount !== this.#sentCount);
  }

  async #watch(send: () => Promise<HttpResponse>, details: HttpRequest): Promise<HttpResponse> {
    const mayBelongToStep = this.#stepAbort && countWritesInFlight(this.runtime) === 0 && onlyReads(details);
    const stepDropped = mayBelongToStep ? this.#stepAbort?.signal : undefined;
    stepDropped?.throwIfAborted();
    const sending = send();
    const openRequest = stepDropped ? waitUntilSettled(sending, stepDropped) : sending;
    this.#sentCount++;
    this.#openRequests.add(openRequest);
    await openRequest.finally(() => this.#openRequests.delete(openRequest));
    stepDropped?.throwIfAborted();
    const response = await sending;
    if (mayBelongToStep && response.status === 401) this.#isRefused = true;
    return response;
  }
}
