/** Secrets, unreadable in the device's storage. Failures reject. */
export interface Keychain {
  get(key: string, service: string): Promise<string | undefined>;
  set(key: string, service: string, secret: string): Promise<void>;
  /** Keeps the secret unless there is one already, and returns the one that is kept. Of several tabs, one is first. */
  add(key: string, service: string, secret: string): Promise<string>;
  remove(key: string, service: string): Promise<void>;
}
