import type { RestResponse } from '../errors/restResponse.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';

/**
 * Identifies a request. Ignores its language, because the app may not know the language yet when it sends the early
 * request. So only request documents early that are the same in all languages.
 */
function keyOf(address: string, headers: RequestHeaders | undefined): string {
  const { 'accept-language': _, ...others } = joinHeaders(headers);
  return JSON.stringify([address, Object.entries(others).sort()]);
}

/**
 * Answers to requests that were sent ahead of time. Callers that send the same request later get the early answer. On a
 * slow connection, these requests then run in parallel instead of one after another.
 */
export class EarlyAnswers {
  readonly #answers = new Map<string, Promise<RestResponse>>();

  /**
   * Sends the request, unless it was already sent. If it fails, its answer is dropped, and the later caller sends it
   * again.
   */
  send(address: string, headers: RequestHeaders, request: () => Promise<RestResponse>): void {
    const key = keyOf(address, headers);
    if (this.#answers.has(key)) return;
    const answer = request();
    this.#answers.set(key, answer);
    const removeAnswer = () => {
      if (this.#answers.get(key) === answer) this.#answers.delete(key);
    };
    answer.then(({ ok }) => ok || removeAnswer(), removeAnswer);
  }

  /** Returns each answer only once. */
  take(address: string, headers: RequestHeaders | undefined): Promise<RestResponse> | undefined {
    const key = keyOf(address, headers);
    const answer = this.#answers.get(key);
    this.#answers.delete(key);
    return answer;
  }

  /** Call this before another user signs in. */
  forget(): void {
    this.#answers.clear();
  }
}
