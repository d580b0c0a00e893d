import { Runtime } from 'vkcore';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';

class FollowersByKey {
  readonly byKey = new Map<string, () => void>();
}

/**
 * Passes a value to another part of the app, which may not exist yet. The value is stored in the application cache,
 * under a key from `Constants`. An address selects one of several receivers, such as the screen that records are picked
 * for.
 *
 *     export const pickedRows = new HandOver<readonly model.Row[]>(Constants.PICKER_SELECTED_ITEM);
 *     pickedRows.put(rows, parentStateId);
 */
export class HandOver<Value> {
  /**
   * The value is stored under this key. If there's an address, a hyphen and the address are appended. Pass a function
   * to build another key from the address.
   */
  constructor(private readonly key: string | ((address: string) => string)) {}

  /** Stores a value. It replaces an earlier one that hasn't been taken. */
  put(value: Value, address?: string): void {
    const key = this.#keyFor(address);
    ApplicationCacheService.getInstance().set(key, value);
    Runtime.current.get(FollowersByKey).byKey.get(key)?.();
  }

  /** Returns the value without removing it. */
  peek(address?: string): Value | undefined {
    return ApplicationCacheService.getInstance().get<Value>(this.#keyFor(address));
  }

  /** Returns and removes the value. Undefined if there is none. */
  take(address?: string): Value | undefined {
    return ApplicationCacheService.getInstance().getAndDelete<Value>(this.#keyFor(address));
  }

  /** Calls `take` with the stored value and all later ones, until the returned function is called. */
  follow(take: (value: Value) => void, address?: string): () => void {
    const key = this.#keyFor(address);
    const followers = Runtime.current.get(FollowersByKey).byKey;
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
