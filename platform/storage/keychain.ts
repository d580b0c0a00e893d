/** Secrets, which can't be read from the device's storage. Failures reject. */
export interface Keychain {
  get(key: string, service: string): Promise<string | undefined>;
  set(key: string, service: string, secret: string): Promise<void>;
  /**
   * Stores the secret unless there already is one, and returns the stored one. If several tabs add a secret, the first
   * one wins.
   */
  add(key: string, service: string, secret: string): Promise<string>;
  remove(key: string, service: string): Promise<void>;
}
