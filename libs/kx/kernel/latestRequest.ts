/** Helps to ignore outdated answers, if a newer request was made in the meantime. */
export class LatestRequest {
  #run = 0;

  /** Starts a request. Returns a function that tells whether it is still the latest one. */
  start(): () => boolean {
    this.#run += 1;
    const run = this.#run;
    return () => run === this.#run;
  }

  /** Makes the answer of the current request outdated. */
  invalidate(): void {
    this.#run += 1;
  }
}
