/** Texts by key, available synchronously. */
export interface KeyValueStore {
  get(key: string): string | undefined;
  /** Throws if the device has no space left. */
  set(key: string, value: string): void;
  remove(key: string): void;
  keys(): readonly string[];
  clear(): void;
}

/** The page's `localStorage` or `sessionStorage`. */
export class BrowserKeyValueStore implements KeyValueStore {
  constructor(private readonly storage: Storage) {}

  get(key: string): string | undefined {
    return this.storage.getItem(key) ?? undefined;
  }

  set(key: string, value: string): void {
    this.storage.setItem(key, value);
  }

  remove(key: string): void {
    this.storage.removeItem(key);
  }

  keys(): readonly string[] {
    return Array.from({ length: this.storage.length }, (_, index) => this.storage.key(index) ?? '');
  }

  clear(): void {
    this.storage.clear();
  }
}
