import { Logger } from '../../kernel/logger.ts';

type Listener<Event> = (event: Event) => void;

/** Notifies listeners of a recurring event. */
export class Signal<Event> {
  /** Listeners, and whether each is only called once. */
  readonly #listeners = new Map<Listener<Event>, boolean>();

  add(listener: Listener<Event>): void {
    this.#listeners.set(listener, false);
  }

  addOnce(listener: Listener<Event>): void {
    this.#listeners.set(listener, true);
  }

  remove(listener: Listener<Event>): void {
    this.#listeners.delete(listener);
  }

  removeAll(): void {
    this.#listeners.clear();
  }

  /** An error in one listener doesn't keep the others from being called. */
  dispatch(event: Event): void {
    for (const [listener, isOnce] of [...this.#listeners]) {
      if (isOnce) this.#listeners.delete(listener);
      try {
        listener(event);
      } catch (error) {
        Logger.error('Error in a listener: %o', error);
      }
    }
  }
}
