/** Texts by key, at hand at once. */
export interface KeyValueStore {
  get(key: string): string | undefined;
  /** Throws when the device has no room left. */
  set(key: string, value: string): void;
  remove(key: string): void;
  keys(): readonly string[];
  clear(): void;
}
