/** An iteration that isn't over. */
export interface OpenIteration {
  /** Adjusts the position to the current rows. */
  catchUp(): void;
}

/**
 * Lets open iterations follow each change of the rows. If they only compared the rows when the next block is read, they
 * would skip a row that has left the read ones and come back, which consumers have dropped.
 */
export class OpenIterations {
  readonly #iterations = new Map<unknown, WeakRef<OpenIteration>>();

  /** A consumer's new iteration replaces its previous one. */
  begin(iteration: OpenIteration, clientId: unknown = Symbol('iteration')): void {
    for (const [id, each] of this.#iterations) if (!each.deref()) this.#iterations.delete(id);
    this.#iterations.set(clientId, new WeakRef(iteration));
  }

  end(iteration: OpenIteration): void {
    for (const [id, each] of this.#iterations) if (each.deref() === iteration) this.#iterations.delete(id);
  }

  catchUp(): void {
    for (const each of this.#iterations.values()) each.deref()?.catchUp();
  }
}
