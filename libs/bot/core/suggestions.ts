import { Deferred } from './deferred.ts';
import { coreError } from './errors.ts';

const answerTimeout = 10_000;

/** Pending suggestion requests. The server's answers don't say which request they belong to. */
export class Suggestions {
  /** Requests with their timers, newest last. */
  readonly #pending = new Map<Deferred<readonly string[]>, ReturnType<typeof setTimeout>>();
  #hasRequested = false;

  /** True after the first request. From then on, even late answers are for the client, not for the host. */
  get hasRequested(): boolean {
    return this.#hasRequested;
  }

  /** Call this when a request is sent. Rejects if it isn't answered in time. */
  wait(): Promise<readonly string[]> {
    this.#hasRequested = true;
    const request = new Deferred<readonly string[]>();
    const giveUp = () => {
      this.#pending.delete(request);
      request.reject(coreError('SuggestionsTimeout'));
    };
    this.#pending.set(request, setTimeout(giveUp, answerTimeout));
    return request.promise;
  }

  answer(suggestions: readonly string[]): void {
    const newest = [...this.#pending].at(-1);
    if (!newest) return;
    const [request, timer] = newest;
    clearTimeout(timer);
    this.#pending.delete(request);
    request.resolve(suggestions);
  }

  end(): void {
    for (const [request, timer] of this.#pending) {
      clearTimeout(timer);
      request.reject(coreError('ConnectionExplicitClose'));
    }
    this.#pending.clear();
  }
}
