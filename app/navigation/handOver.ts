import { Runtime } from 'vkcore';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';

class Followers {
  readonly byKey = new Map<string, () => void>();
}

/**
 * What one part of the app leaves for another, which may not be there yet. It waits in the application cache under a key
 * of the vocabulary. What is meant for one of several, such as the screen that records are picked for, is addressed to it.
 *
 *     export const pickedRows = new HandOver<readonly model.Row[]>(Constants.PICKER_SELECTED_ITEM);
 *     pickedRows.leave(rows, parentStateId);
 */
export class HandOver<Value> {
  /** The key, with a hyphen and the address behind it, or how the two are joined. */
  constructor(private readonly key: string | ((address: string) => string)) {}

  /** Replaces what was left before and not taken. */
  leave(value: Value, address?: string): void {
    const key = this.#keyFor(address);
    ApplicationCacheService.getInstance().set(key, value);
    Runtime.current.get(Followers).byKey.get(key)?.();
  }

  /** What waits, and goes on waiting. */
  peek(address?: string): Value | undefined {
    return ApplicationCacheService.getInstance().get<Value>(this.#keyFor(address));
  }

  /** Undefined when nothing waits. */
  take(address?: string): Value | undefined {
    return ApplicationCacheService.getInstance().getAndDelete<Value>(this.#keyFor(address));
  }

  /** Takes what waits, and from then on all that is left, until the returned function is called. */
  follow(take: (value: Value) => void, address?: string): () => void {
    const key = this.#keyFor(address);
    const followers = Runtime.current.get(Followers).byKey;
    const follower = () => {
      const value = this.take(address);
      if (value !== undefined) take(value);
    };
    followers.set(key, follower);
    follower();
    return () => {
      if (followers.get(key) === follower) followers.delete(key);
    };
  }

  #keyFor(address: string | undefined): string {
    if (typeof this.key === 'function') return this.key(address ?? '');
    return address === undefined ? this.key : `${this.key}-${address}`;
  }
}
