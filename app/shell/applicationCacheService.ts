import { Runtime } from 'vkcore';

/** Values that one screen hands to the next, under the keys of the vocabulary. They last as long as the app runs. */
export class ApplicationCacheService {
  readonly #values = new Map<string, unknown>();

  static getInstance(): ApplicationCacheService {
    return Runtime.current.get(ApplicationCacheService);
  }

  set(key: string, value: unknown): void {
    this.#values.set(key, value);
  }

  /** Callers say what type is kept there, and all that use the key have to agree on it. */
  get<Value>(key: string): Value | undefined {
    return this.#values.get(key) as Value | undefined;
  }

  /** Also of an empty value. */
  contains(key: string): boolean {
    return this.#values.has(key);
  }

  /** False when there was nothing. */
  delete(key: string): boolean {
    return this.#values.delete(key);
  }

  /** For a value that is to be taken only once. */
  getAndDelete<Value>(key: string): Value | undefined {
    const value = this.get<Value>(key);
    this.delete(key);
    return value;
  }

  /** Removes all others. */
  retain(keys: readonly string[]): void {
    for (const key of this.#values.keys()) if (!keys.includes(key)) this.#values.delete(key);
  }
}
