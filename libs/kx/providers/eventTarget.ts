import { Logger } from '../kernel/logger.ts';
import type { ProviderEvent, ProviderListener } from './events.ts';
import { OpenIterations } from './openIterations.ts';

class Listeners {
  readonly #byType = new Map<PropertyKey, Set<ProviderListener<never>>>();

  get isEmpty(): boolean {
    return this.#byType.size === 0;
  }

  add(type: PropertyKey, listener: ProviderListener<never>): void {
    this.#byType.set(type, (this.#byType.get(type) ?? new Set()).add(listener));
  }

  remove(type: PropertyKey, listener: ProviderListener<never>): void {
    const listeners = this.#byType.get(type);
    listeners?.delete(listener);
    if (listeners?.size === 0) this.#byType.delete(type);
  }

  /** An error in one listener doesn't keep the others from being called. */
  notify(event: ProviderEvent, provider: object): void {
    for (const listener of [...(this.#byType.get(event.type) ?? [])]) {
      try {
        Reflect.apply(listener, provider, [event]);
      } catch (error) {
        Logger.error('Error in a listener of the data provider event "%s":', event.type, error);
      }
    }
  }
}

/** Manages the listeners of a provider. */
export abstract class ProviderEventTarget<Events extends object> {
  protected readonly openIterations = new OpenIterations();
  readonly #listeners = new Listeners();
  #endFollowing: (() => void) | undefined;

  addEventListener<Type extends keyof Events>(type: Type, listener: ProviderListener<Events[Type]>): void {
    const isFirst = this.#listeners.isEmpty;
    this.#listeners.add(type, listener);
    if (isFirst) this.#endFollowing = this.follow();
  }

  removeEventListener<Type extends keyof Events>(type: Type, listener: ProviderListener<Events[Type]>): void {
    this.#listeners.remove(type, listener);
    if (!this.#listeners.isEmpty) return;
    this.#endFollowing?.();
    this.#endFollowing = undefined;
  }

  dispatchEvent(event: ProviderEvent): boolean {
    if (event.type === 'mutate') this.openIterations.catchUp();
    this.#listeners.notify(event, this);
    return true;
  }

  /** Without listeners, a provider doesn't follow its source, and misses changes. */
  protected get hasListeners(): boolean {
    return !this.#listeners.isEmpty;
  }

  /**
   * Called when the first listener is added, so that a provider only follows its source while it has listeners. Returns
   * a function to call when the last listener is removed.
   */
  protected follow(): (() => void) | undefined {
    return undefined;
  }
}

export const EventTargetMixin = {
  /** Adds the methods of `ProviderEventTarget` to a provider class that has another base class. */
  applyMixin(providerClass: { readonly prototype: object }): void {
    const byProvider = new WeakMap<object, Listeners>();
    const listenersOf = (provider: object) => {
      const listeners = byProvider.get(provider) ?? new Listeners();
      byProvider.set(provider, listeners);
      return listeners;
    };
    Object.assign(providerClass.prototype, {
      addEventListener(this: object, type: string, listener: ProviderListener<never>): void {
        listenersOf(this).add(type, listener);
      },
      removeEventListener(this: object, type: string, listener: ProviderListener<never>): void {
        listenersOf(this).remove(type, listener);
      },
      dispatchEvent(this: object, event: ProviderEvent): boolean {
        listenersOf(this).notify(event, this);
        return true;
      },
    });
  },
} as const;
