import { Logger } from '../kernel/logger.ts';
import type { ProviderEvent, ProviderListener } from './events.ts';

/** The events of a provider. A class that only passes on what another one tells follows that while somebody listens. */
export abstract class ProviderEventTarget<Events extends object> {
  readonly #listeners = new Map<PropertyKey, Set<ProviderListener<never>>>();
  #endFollowing: (() => void) | undefined;

  addEventListener<Type extends keyof Events>(type: Type, listener: ProviderListener<Events[Type]>): void {
    const isFirst = this.#listeners.size === 0;
    const listeners = this.#listeners.get(type) ?? new Set();
    this.#listeners.set(type, listeners.add(listener));
    if (isFirst) this.#endFollowing = this.follow();
  }

  removeEventListener<Type extends keyof Events>(type: Type, listener: ProviderListener<Events[Type]>): void {
    const listeners = this.#listeners.get(type);
    if (!listeners?.delete(listener) || listeners.size > 0) return;
    this.#listeners.delete(type);
    if (this.#listeners.size > 0) return;
    this.#endFollowing?.();
    this.#endFollowing = undefined;
  }

  /** A listener that fails keeps no other one from hearing of the event. */
  dispatchEvent(event: ProviderEvent): boolean {
    for (const listener of [...(this.#listeners.get(event.type) ?? [])]) {
      try {
        Reflect.apply(listener, this, [event]);
      } catch (error) {
        Logger.error('A listener of the event "%s" of a data provider failed:', event.type, error);
      }
    }
    return true;
  }

  /** Called when the first listener has come. Gives what is called when the last one has gone. */
  protected follow(): (() => void) | undefined {
    return undefined;
  }
}
