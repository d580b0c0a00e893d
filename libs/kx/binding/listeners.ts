/*
 * Connects the listener attributes of an element to the functions that their expressions yield.
 * Each binding passes its current value to an object shared per element, which keeps one function
 * per event type and is itself the registered DOM listener. When an event arrives, it looks up the
 * function by type and calls it with the binding context.
 */
import { KestrixElementError } from '../elements/elementError.ts';
import { getElementState } from '../elements/registry.ts';
import { ValueBinding } from './bindingSite.ts';
import type { BindingContext, Evaluator } from './expression/index.ts';

/** Binding of an "on-" attribute. */
export interface ListenerPlan {
  readonly attribute: string;
  readonly type: string;
  readonly evaluate: Evaluator;
}

type Listener = (this: unknown, ...values: unknown[]) => unknown;

export function isFunction(value: unknown): value is Listener {
  return typeof value === 'function';
}

/**
 * Calls a listener with the event, the current item of a repeated view (or the data outside of one), and the context.
 */
export function callListener(listener: Listener, event: Event, context: BindingContext): unknown {
  // `??` falls back to the data if the current item is null too, not only if it is missing.
  return listener.call(context.$data, event, context.$current ?? context.$data, context);
}

/** Handles all events that a view listens to on one element. */
export class ElementListeners implements EventListenerObject {
  /**
   * Keyed by event type, so a later function replaces the earlier one of that type without a new
   * DOM registration.
   */
  readonly #listeners = new Map<string, Listener>();

  constructor(
    readonly target: Element,
    readonly context: BindingContext,
  ) {}

  set({ type, attribute }: ListenerPlan, value: unknown): void {
    if (value === null || value === undefined) {
      this.#listeners.delete(type);
      this.target.removeEventListener(type, this);
    } else if (isFunction(value)) {
      this.#listeners.set(type, value);
      // Adding the same listener again has no effect.
      this.target.addEventListener(type, this);
    } else {
      const message = `Invalid type '${typeof value}' found for attribute '${attribute}'. Expected value of type 'function'.`;
      const error = new KestrixElementError(this.target, message);
      getElementState(this.target)?.rejectBindingProvider(error);
      throw error;
    }
  }

  handleEvent(event: Event): void {
    // Looked up when the event arrives, so the function set last is the one called.
    const listener = this.#listeners.get(event.type);
    if (listener) callListener(listener, event, this.context);
  }

  dispose(): void {
    // Has to run before the map is cleared, because its keys tell which types are registered.
    for (const type of this.#listeners.keys()) this.target.removeEventListener(type, this);
    this.#listeners.clear();
  }
}

export class ListenerBinding extends ValueBinding<Element, unknown> {
  constructor(
    private readonly listeners: ElementListeners,
    private readonly plan: ListenerPlan,
  ) {
    super(listeners.target, listeners.context, plan.evaluate);
  }

  /**
   * Passes the value on unchanged, so that `set` can tell a missing listener, which it removes,
   * from a value of a wrong type, which it rejects.
   */
  protected override convert(value: unknown): unknown {
    return value;
  }

  protected override apply(value: unknown): void {
    this.listeners.set(this.plan, value);
  }
}
