import { createTurns, type HttpRequest, type HttpResponse } from 'platform';
import { currentConnection } from '../connection/connection.ts';
import { aroundRequest } from '../connection/exchange.ts';
import { ServiceAddresses } from '../connection/serviceAddresses.ts';
import { countWritesInFlight } from '../data/writes/serverWrites.ts';
import { watchWrites } from '../data/writes/staleReads.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { passTime } from '../runtime/wait.ts';

/** Milliseconds without any request before priming sends its next one. */
const pause = 50;

/** Resolves when the promise has settled, or when nobody waits for it any more. */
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

/** The search service and GraphQL are asked by POST. */
function onlyReads({ method, url }: HttpRequest): boolean {
  if (method === 'GET') return true;
  const addresses = new ServiceAddresses(currentConnection());
  return url === `${addresses.getSearchUrl()}/search` || url === addresses.getGraphQLBaseUrl();
}

/** The line to the server, of which priming gets what the user leaves: one step at a time, while no request is open. */
export class Line {
  readonly #open = new Set<Promise<unknown>>();
  #sent = 0;
  readonly #takeTurn = createTurns();
  /** Of the step that is on the line: it stands for the line dropping. */
  #drop: AbortController | undefined;
  #isOvertaken = () => false;
  #isRefused = false;

  constructor(private readonly runtime: Runtime) {
    runtime.fill(aroundRequest, (send, request) => this.#watch(send, request));
  }

  /** Whether a write has ended during the present step, whose answers may then be older than what the device keeps. */
  get isOvertaken(): boolean {
    return this.#isOvertaken();
  }

  /** Whether the server has refused the session's credentials during the present step. */
  get isRefused(): boolean {
    return this.#isRefused;
  }

  /** Does the step again when a write has overtaken it. Fails without beginning it once `over` is aborted. */
  inTurn<T>(step: () => Promise<T>, over: AbortSignal): Promise<T> {
    return this.#takeTurn(async () => {
      let result: T;
      do {
        await this.#untilQuiet(over);
        this.#drop = new AbortController();
        this.#isRefused = false;
        this.#isOvertaken = watchWrites(this.runtime);
        result = await step().finally(() => {
          this.#drop = undefined;
        });
      } while (this.isOvertaken);
      return result;
    });
  }

  /**
   * Lets the present step get no more answers, so that it ends at once and stores none. Nothing tells its requests from
   * other reads that were sent during it: these fail too. Writes go on, and so does what is read while one is under way.
   */
  cut(): void {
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

  async #watch(send: () => Promise<HttpResponse>, asked: HttpRequest): Promise<HttpResponse> {
    const mayBeOfStep = this.#drop && countWritesInFlight(this.runtime) === 0 && onlyReads(asked);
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
