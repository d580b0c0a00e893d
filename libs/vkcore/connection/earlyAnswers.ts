import type { RestResponse } from '../errors/restResponse.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';

/**
 * Two requests are the same whatever language they carry. What is asked early are documents that stay on the device when
 * the user's language changes, and that language may be known only after they were asked for.
 */
function keyOf(address: string, headers: RequestHeaders | undefined): string {
  const { 'accept-language': _, ...others } = joinHeaders(headers);
  return JSON.stringify([address, Object.entries(others).sort()]);
}

/**
 * Answers to requests that were sent before their turn. Callers that send the same one later take over its answer, so
 * that on a slow line requests wait together that would have waited one after the other.
 */
export class EarlyAnswers {
  readonly #answers = new Map<string, Promise<RestResponse>>();

  /** Sends the request, unless it was sent already. One that fails before its turn comes is sent again then. */
  send(address: string, headers: RequestHeaders, ask: () => Promise<RestResponse>): void {
    const key = keyOf(address, headers);
    if (this.#answers.has(key)) return;
    const answer = ask();
    this.#answers.set(key, answer);
    const forget = () => {
      if (this.#answers.get(key) === answer) this.#answers.delete(key);
    };
    answer.then(({ ok }) => ok || forget(), forget);
  }

  /** Each answer is taken once. */
  take(address: string, headers: RequestHeaders | undefined): Promise<RestResponse> | undefined {
    const key = keyOf(address, headers);
    const answer = this.#answers.get(key);
    this.#answers.delete(key);
    return answer;
  }

  /** To be called before somebody else signs in. */
  forget(): void {
    this.#answers.clear();
  }
}
