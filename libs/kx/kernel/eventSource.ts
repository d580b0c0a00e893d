type Handler<Payload> = (payload: Payload) => unknown;

interface Registration {
  readonly type: PropertyKey;
  readonly handler: Handler<never>;
  readonly context: unknown;
}

/** The base of data sources and paging models, which tell of their changes by themselves. Names its events by type. */
export class EventSourceBase<Events extends object> {
  #registrations: readonly Registration[] = [];

  /** The handler runs with the context as its receiver. It may return false to object to what it hears of. */
  on<Type extends keyof Events>(type: Type, handler: Handler<Events[Type]>, context?: unknown): void {
    this.#registrations = [...this.#registrations, { type, handler, context }];
  }

  /** Takes the same handler and context. */
  off<Type extends keyof Events>(type: Type, handler: Handler<Events[Type]>, context?: unknown): void {
    this.#registrations = this.#registrations.filter(
      (known) => known.type !== type || known.handler !== handler || known.context !== context,
    );
  }

  /** Tells the handlers at once. False when one of them returned false; what one throws reaches the caller. */
  handleEvent<Type extends keyof Events>(type: Type, payload: Events[Type]): boolean {
    const results = this.#registrations
      .filter((known) => known.type === type)
      .map(({ handler, context }) => Reflect.apply(handler, context, [payload]));
    return !results.includes(false);
  }
}
