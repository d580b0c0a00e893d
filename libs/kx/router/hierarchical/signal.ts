import { Logger } from '../../kernel/logger.ts';

type Listener<Event> = (event: Event) => void;

/** Tells its listeners of something that happens again and again. */
export class Signal<Event> {
  /** By listener, whether it hears one event only. */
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

  /** A listener that fails keeps the event from nobody else. */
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
