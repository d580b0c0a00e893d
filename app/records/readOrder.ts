/**
 * Discards answers that arrive after the answer to a later read. They could show what another user has changed since.
 */
export class ReadOrder {
  #lastStarted = 0;
  #lastAnswered = 0;

  /** Returns undefined if there is no answer, or a later read has been answered before this one. */
  async run<Answer>(read: () => Promise<Answer | undefined>): Promise<Answer | undefined> {
    const number = ++this.#lastStarted;
    const answer = await read();
    if (answer === undefined || number < this.#lastAnswered) return undefined;
    this.#lastAnswered = number;
    return answer;
  }
}
