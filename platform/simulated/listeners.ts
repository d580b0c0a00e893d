export class Listeners<Event> {
  readonly #listeners = new Set<(event: Event) => void>();

  /** Returns the function that ends the subscription. */
  add(listener: (event: Event) => void): () => void {
    // Wrapped, so that a listener that was added twice is called twice.
    const ownListener = (event: Event) => listener(event);
    this.#listeners.add(ownListener);
    return () => this.#listeners.delete(ownListener);
  }

  emit(event: Event): void {
    for (const listener of [...this.#listeners]) listener(event);
  }
}
