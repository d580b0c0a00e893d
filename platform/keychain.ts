/** Secrets, unreadable in the device's storage. Failures reject. */
export interface Keychain {
  get(key: string, service: string): Promise<string | undefined>;
  set(key: string, service: string, secret: string): Promise<void>;
  remove(key: string, service: string): Promise<void>;
}
