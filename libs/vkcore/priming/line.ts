import type { HttpResponse } from 'platform';
import { aroundRequest } from '../connection/exchange.ts';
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

/** The line to the server, of which priming gets what the user leaves: one step at a time, while no request is open. */
export class Line {
  readonly #open = new Set<Promise<unknown>>();
  #sent = 0;
  #lastTurn: Promise<unknown> = Promise.resolve();
  /** Of the step that is on the line: it stands for the line dropping. */
  #drop: AbortController | undefined;

  constructor(private readonly runtime: Runtime) {
    runtime.fill(aroundRequest, (send) => this.#watch(send));
  }

  /** Fails without beginning the step once `over` is aborted. */
  inTurn<T>(step: () => Promise<T>, over: AbortSignal): Promise<T> {
    const turn = this.#lastTurn.then(async () => {
      await this.#untilQuiet(over);
      this.#drop = new AbortController();
      try {
        return await step();
      } finally {
        this.#drop = undefined;
      }
    });
    this.#lastTurn = turn.catch(() => {});
    return turn;
  }

  /**
   * Lets the present step get no more answers, so that it ends at once and stores none. Nothing tells its requests from
   * others that were sent during it: these fail too, as on any line that drops.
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

  async #watch(send: () => Promise<HttpResponse>): Promise<HttpResponse> {
    const dropped = this.#drop?.signal;
    dropped?.throwIfAborted();
    const request = send();
    const waiting = dropped ? settled(request, dropped) : request;
    this.#sent++;
    this.#open.add(waiting);
    await waiting.finally(() => this.#open.delete(waiting));
    dropped?.throwIfAborted();
    return request;
  }
}
