/** Tells whether something newer has begun. */
export interface Run {
  readonly isStale: boolean;
}

/** Knows the latest of several runs of the same kind, which decides alone. */
export class StaleIdentity {
  #latest = {};

  /** Begins a run. All earlier ones are stale from now on. */
  setStaleIdentity(): Run {
    this.#latest = {};
    return this.follow();
  }

  /** For what is no run of this kind, but has to give way to the next one. */
  follow(): Run {
    const latest = this.#latest;
    const isStale = () => this.#latest !== latest;
    return {
      get isStale() {
        return isStale();
      },
    };
  }
}
