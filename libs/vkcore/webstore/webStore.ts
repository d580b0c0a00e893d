import type { Json, KeyValueStore } from 'platform';
import type { Runtime } from '../runtime/runtime.ts';

/** Stores values by key, and reads them synchronously. They are stored as JSON. */
export abstract class WebStore {
  constructor(private readonly store: KeyValueStore) {}

  keys(): readonly string[] {
    return this.store.keys();
  }

  length(): number {
    return this.store.keys().length;
  }

  /** Returns "" for a key that was never set, because callers compare with it. */
  get(key: string): Json {
    const text = this.store.get(key);
    return text ? JSON.parse(text) : '';
  }

  set(key: string, value: Json): void {
    this.store.set(key, JSON.stringify(value));
  }

  delete(keys: string | readonly string[]): void {
    for (const key of typeof keys === 'string' ? [keys] : keys) {
      if (key) this.store.remove(key);
    }
  }

  flushAll(): void {
    this.store.clear();
  }
}

/** Its values stay until they are deleted. */
export class LocalWebStore extends WebStore {
  constructor({ platform }: Runtime) {
    super(platform.localStore);
  }
}

/** Its values are lost when the app's process ends. */
export class SessionWebStore extends WebStore {
  constructor({ platform }: Runtime) {
    super(platform.sessionStore);
  }
}
