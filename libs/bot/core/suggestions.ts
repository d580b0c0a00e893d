import { Deferred } from './deferred.ts';
import { coreError } from './errors.ts';

const longestWait = 10_000;

/** Suggestion requests that wait for an answer. The server doesn't say which request it answers. */
export class Suggestions {
  /** Each with its timer, the newest last. */
  readonly #pending = new Map<Deferred<readonly string[]>, ReturnType<typeof setTimeout>>();
  #hasAsked = false;

  /** Once true, answers are the client's own business, also those that come too late. */
  get hasAsked(): boolean {
    return this.#hasAsked;
  }

  /** Call it when a request goes out. Rejects when no answer comes. */
  wait(): Promise<readonly string[]> {
    this.#hasAsked = true;
    const request = new Deferred<readonly string[]>();
    const giveUp = () => {
      this.#pending.delete(request);
      request.reject(coreError('SuggestionsTimeout'));
    };
    this.#pending.set(request, setTimeout(giveUp, longestWait));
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
