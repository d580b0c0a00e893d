type Handler<Payload> = (payload: Payload) => unknown;

interface Registration {
  readonly type: PropertyKey;
  readonly handler: Handler<never>;
  readonly context: unknown;
}

/**
 * Base class of data sources and paging models, which report their changes in events. `Events` maps each type to its
 * payload.
 */
export class EventSourceBase<Events extends object> {
  #registrations: readonly Registration[] = [];

  /** Adds a handler, which is called with `context` as `this`. If it returns false, so does `handleEvent`. */
  on<Type extends keyof Events>(type: Type, handler: Handler<Events[Type]>, context?: unknown): void {
    this.#registrations = [...this.#registrations, { type, handler, context }];
  }

  /** Removes a handler. Needs the same handler and context as `on`. */
  off<Type extends keyof Events>(type: Type, handler: Handler<Events[Type]>, context?: unknown): void {
    this.#registrations = this.#registrations.filter(
      (registration) =>
        registration.type !== type || registration.handler !== handler || registration.context !== context,
    );
  }

  /** Calls the handlers immediately. Returns false if one of them returned false. Their errors reach the caller. */
  handleEvent<Type extends keyof Events>(type: Type, payload: Events[Type]): boolean {
    const results = this.#registrations
      .filter((registration) => registration.type === type)
      .map(({ handler, context }) => Reflect.apply(handler, context, [payload]));
    return !results.includes(false);
  }
}
