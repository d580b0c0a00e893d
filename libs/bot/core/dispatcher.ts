/** Arguments of the listeners, by event. */
type EventsOf<Events> = { readonly [Name in keyof Events]: readonly unknown[] };

type Listeners<Events extends EventsOf<Events>> = {
  [Name in keyof Events]?: readonly ((...args: Events[Name]) => unknown)[];
};

export const isFunction = (value: unknown): value is (...args: never) => unknown => typeof value === 'function';

/** Calls the listeners of an event in the order in which they were bound. */
export class Dispatcher<Events extends EventsOf<Events>> {
  #listeners: Listeners<Events> = {};

  /** If a listener throws, `report` gets the error, and the other listeners are still called. */
  constructor(private readonly report: (event: keyof Events & string, error: unknown) => void) {}

  /** A listener that is bound twice is called twice. */
  bind<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => unknown): void {
    if (name && isFunction(listener)) this.#listeners[name] = [...this.#listenersOf(name), listener];
  }

  trigger<Name extends keyof Events & string>(name: Name, ...args: Events[Name]): void {
    for (const listener of this.#listenersOf(name)) {
      try {
        listener(...args);
      } catch (error) {
        this.report(name, error);
      }
    }
  }

  /** Removes one listener, all listeners of an event, or all listeners. */
  unbind<Name extends keyof Events>(name?: Name, listener?: (...args: Events[Name]) => unknown): void {
    if (!name) this.#listeners = {};
    else if (listener) this.#listeners[name] = this.#listenersOf(name).filter((bound) => bound !== listener);
    else delete this.#listeners[name];
  }

  #listenersOf<Name extends keyof Events>(name: Name): readonly ((...args: Events[Name]) => unknown)[] {
    return (Object.hasOwn(this.#listeners, name) && this.#listeners[name]) || [];
  }
}
