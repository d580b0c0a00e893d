export type EventCallback = (...payload: never[]) => unknown;

interface Handler {
  readonly callback: EventCallback;
  readonly context: unknown;
  /** "title" in "change:title". */
  readonly attribute: string | undefined;
  /** On whose behalf it was registered. */
  readonly listen: Events | undefined;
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

/** "change:title destroy" are two events. */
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

/** What models and collections tell, and who listens. */
export class Events {
  /** The lists are exchanged, never changed: one of them may just be told. */
  readonly #handlers = new Map<string, readonly Handler[]>();
  readonly #heard = new Set<Events>();

  on(names: string | CallbackMap, callback?: EventCallback, context?: unknown): this {
    return this.OnInternal(names, callback, context);
  }

  /** Registering the same again adds nothing. */
  OnInternal(
    names: string | CallbackMap,
    callback?: EventCallback,
    context?: unknown,
    listen?: Events,
    ignoreSilent = false,
    once = false,
  ): this {
    for (const [name, handle] of toEntries(names, callback)) {
      for (const { event, attribute } of readNames(name)) {
        const known = this.#handlers.get(event) ?? [];
        const isKnown = known.some(
          (other) =>
            !once &&
            other.callback === handle &&
            other.context === context &&
            other.attribute === attribute &&
            other.listen === listen,
        );
        const handler: Handler = { callback: handle, context, attribute, listen, ignoreSilent, once };
        if (!isKnown) this.#handlers.set(event, [...known, handler]);
      }
    }
    return this;
  }

  once(names: string | CallbackMap, callback?: EventCallback, context?: unknown): this {
    return this.OnInternal(names, callback, context, undefined, false, true);
  }

  /** Whatever is not given matches all: "change" also takes the handlers of "change:title". */
  off(names?: string, callback?: EventCallback, context?: unknown, listen?: Events): this {
    const targets = names
      ? readNames(names)
      : [...this.#handlers.keys()].map((event) => ({ event, attribute: undefined }));
    for (const { event, attribute } of targets) {
      const left = (this.#handlers.get(event) ?? []).filter(
        (handler) =>
          (attribute !== undefined && handler.attribute !== attribute) ||
          (callback !== undefined && handler.callback !== callback) ||
          (context !== undefined && handler.context !== context) ||
          (listen !== undefined && handler.listen !== listen),
      );
      this.#handlers.set(event, left);
    }
    return this;
  }

  listenTo(other: Events, names: string | CallbackMap, callback?: EventCallback): this {
    this.#heard.add(other);
    other.OnInternal(names, callback, this, this);
    return this;
  }

  listenToOnce(other: Events, names: string | CallbackMap, callback?: EventCallback): this {
    this.#heard.add(other);
    other.OnInternal(names, callback, this, this, false, true);
    return this;
  }

  stopListening(other?: Events, names?: string, callback?: EventCallback): this {
    for (const heard of other ? [other] : this.#heard) {
      heard.off(names, callback, undefined, this);
      if (!names && !callback) this.#heard.delete(heard);
    }
    return this;
  }

  trigger(names: string, ...payload: readonly unknown[]): this {
    return this.TriggerInternal(false, names, ...payload);
  }

  /** Silently it reaches nobody but those who ignore that. Handlers that run once are used up all the same. */
  TriggerInternal(isSilent: boolean, names: string, ...payload: readonly unknown[]): this {
    for (const { event, attribute } of readNames(names)) {
      const own = (this.#handlers.get(event) ?? []).filter((handler) => handler.attribute === attribute);
      const all = event === ALL ? [] : (this.#handlers.get(ALL) ?? []);
      for (const handler of own) this.#run(event, handler, isSilent, payload);
      const name = attribute === undefined ? event : `${event}:${attribute}`;
      for (const handler of all) this.#run(ALL, handler, isSilent, [name, ...payload]);
    }
    return this;
  }

  #run(event: string, handler: Handler, isSilent: boolean, payload: readonly unknown[]): void {
    const current = this.#handlers.get(event) ?? [];
    if (handler.once) {
      // One of its own calls may have triggered the event again.
      if (!current.includes(handler)) return;
      this.#handlers.set(
        event,
        current.filter((other) => other !== handler),
      );
    }
    if (!isSilent || handler.ignoreSilent) Reflect.apply(handler.callback, handler.context ?? this, payload);
  }
}
