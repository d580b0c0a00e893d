export type EventCallback = (...payload: never[]) => unknown;

interface Handler {
  readonly callback: EventCallback;
  readonly context: unknown;
  /** Attribute in the name of the event, such as "title" in "change:title". */
  readonly attribute: string | undefined;
  /** Object that listens, if it registered the handler with `listenTo`. */
  readonly listener: Events | undefined;
  readonly ignoreSilent: boolean;
  readonly once: boolean;
}

interface EventName {
  readonly event: string;
  readonly attribute: string | undefined;
}

export const EventType = {
  ALL: 'all',
  ADD: 'add',
  REMOVE: 'remove',
  CHANGE: 'change',
  RESET: 'reset',
  REFRESH: 'refresh',
  ERROR: 'error',
  INVALID: 'invalid',
  SYNC: 'sync',
  SORT: 'sort',
  READY: 'ready',
  REQUEST: 'request',
  DESTROY: 'destroy',
  ALLREMOVED: 'allremoved',
} as const;

const { ALL } = EventType;

type CallbackMap = Readonly<Record<string, EventCallback>>;

/** Splits names such as "change:title destroy" into single events. */
const readNames = (names: string): EventName[] =>
  names
    .split(/\s+/)
    .filter(Boolean)
    .map((name) => {
      const end = name.indexOf(':');
      return end < 0
        ? { event: name, attribute: undefined }
        : { event: name.slice(0, end), attribute: name.slice(end + 1) };
    });

type Entries = readonly (readonly [names: string, callback: EventCallback])[];

const toEntries = (names: string | CallbackMap, callback: EventCallback | undefined): Entries => {
  if (typeof names !== 'string') return Object.entries(names);
  return callback ? [[names, callback]] : [];
};

/** Triggers the events of models and collections, and manages their listeners. */
export class Events {
  /** Lists are replaced, never changed, since `trigger` may be calling the handlers in one of them. */
  readonly #handlers = new Map<string, readonly Handler[]>();
  readonly #listenedTo = new Set<Events>();

  on(names: string | CallbackMap, callback?: EventCallback, context?: unknown): this {
    return this.OnInternal(names, callback, context);
  }

  /** Registering the same handler again has no effect, except with `once`. */
  OnInternal(
    names: string | CallbackMap,
    callback?: EventCallback,
    context?: unknown,
    listener?: Events,
    ignoreSilent = false,
    once = false,
  ): this {
    for (const [name, handle] of toEntries(names, callback)) {
      for (const { event, attribute } of readNames(name)) {
        const handlers = this.#handlers.get(event) ?? [];
        const isDuplicate = handlers.some(
          (other) =>
            !once &&
            other.callback === handle &&
            other.context === context &&
            other.attribute === attribute &&
            other.listener === listener,
        );
        const handler: Handler = { callback: handle, context, attribute, listener: listener, ignoreSilent, once };
        if (!isDuplicate) this.#handlers.set(event, [...handlers, handler]);
      }
    }
    return this;
  }

  once(names: string | CallbackMap, callback?: EventCallback, context?: unknown): this {
    return this.OnInternal(names, callback, context, undefined, false, true);
  }

  /** Removes all handlers that match the given arguments. "change" also matches handlers for "change:title". */
  off(names?: string, callback?: EventCallback, context?: unknown, listener?: Events): this {
    const targets = names
      ? readNames(names)
      : [...this.#handlers.keys()].map((event) => ({ event, attribute: undefined }));
    for (const { event, attribute } of targets) {
      const remaining = (this.#handlers.get(event) ?? []).filter(
        (handler) =>
          (attribute !== undefined && handler.attribute !== attribute) ||
          (callback !== undefined && handler.callback !== callback) ||
          (context !== undefined && handler.context !== context) ||
          (listener !== undefined && handler.listener !== listener),
      );
      this.#handlers.set(event, remaining);
    }
    return this;
  }

  listenTo(other: Events, names: string | CallbackMap, callback?: EventCallback): this {
    this.#listenedTo.add(other);
    other.OnInternal(names, callback, this, this);
    return this;
  }

  listenToOnce(other: Events, names: string | CallbackMap, callback?: EventCallback): this {
    this.#listenedTo.add(other);
    other.OnInternal(names, callback, this, this, false, true);
    return this;
  }

  stopListening(other?: Events, names?: string, callback?: EventCallback): this {
    for (const source of other ? [other] : this.#listenedTo) {
      source.off(names, callback, undefined, this);
      if (!names && !callback) this.#listenedTo.delete(source);
    }
    return this;
  }

  trigger(names: string, ...payload: readonly unknown[]): this {
    return this.TriggerInternal(false, names, ...payload);
  }

  /** Silent events only reach handlers with `ignoreSilent`. Handlers that run once are removed in any case. */
  TriggerInternal(isSilent: boolean, names: string, ...payload: readonly unknown[]): this {
    for (const { event, attribute } of readNames(names)) {
      const matchingHandlers = (this.#handlers.get(event) ?? []).filter((handler) => handler.attribute === attribute);
      const catchAllHandlers = event === ALL ? [] : (this.#handlers.get(ALL) ?? []);
      for (const handler of matchingHandlers) this.#run(event, handler, isSilent, payload);
      const name = attribute === undefined ? event : `${event}:${attribute}`;
      for (const handler of catchAllHandlers) this.#run(ALL, handler, isSilent, [name, ...payload]);
    }
    return this;
  }

  #run(event: string, handler: Handler, isSilent: boolean, payload: readonly unknown[]): void {
    const current = this.#handlers.get(event) ?? [];
    if (handler.once) {
      // Another handler may have triggered the same event, which has then already called and removed this handler.
      if (!current.includes(handler)) return;
      this.#handlers.set(
        event,
        current.filter((other) => other !== handler),
      );
    }
    if (!isSilent || handler.ignoreSilent) Reflect.apply(handler.callback, handler.context ?? this, payload);
  }
}
