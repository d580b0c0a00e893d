import { Runtime } from 'vkcore';

/** Values that one screen passes to the next. They last as long as the app runs. */
export class ApplicationCacheService {
  readonly #values = new Map<string, unknown>();

  static getInstance(): ApplicationCacheService {
    return Runtime.current.get(ApplicationCacheService);
  }

  set(key: string, value: unknown): void {
    this.#values.set(key, value);
  }

  /** The type isn't checked: everyone who uses a key must agree on it. */
  get<Value>(key: string): Value | undefined {
    return this.#values.get(key) as Value | undefined;
  }

  /** Also true for keys with an empty value. */
  contains(key: string): boolean {
    return this.#values.has(key);
  }

  /** Returns false if the key didn't exist. */
  delete(key: string): boolean {
    return this.#values.delete(key);
  }

  /** Returns and removes a value that must be used only once. */
  getAndDelete<Value>(key: string): Value | undefined {
    const value = this.get<Value>(key);
    this.delete(key);
    return value;
  }

  /** Removes the values of all other keys. */
  retain(keys: readonly string[]): void {
    for (const key of this.#values.keys()) if (!keys.includes(key)) this.#values.delete(key);
  }
}
