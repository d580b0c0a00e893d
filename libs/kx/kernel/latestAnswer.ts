/** Lets only the answer count that was asked for last. */
export class LatestAnswer {
  #run = 0;

  /** Returns a function that says whether nothing else was asked for in the meantime. */
  ask(): () => boolean {
    this.#run += 1;
    const run = this.#run;
    return () => run === this.#run;
  }

  /** Nobody wants the answer any more that is under way. */
  forget(): void {
    this.#run += 1;
  }
}
