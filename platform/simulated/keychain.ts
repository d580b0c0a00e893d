/*
 * Stores the app's secrets in a map that belongs to the phone, so they can outlive a run. All four
 * operations pass through `#perform`, which lets a requested fault strike before the map is
 * touched.
 */
import type { Keychain } from '../storage/keychain.ts';
import type { Faults } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** The secrets of a simulated phone. */
export class KeychainStorage {
  readonly secrets = new Map<string, string>();
}

export class SimulatedKeychain implements Keychain {
  constructor(
    private readonly storage: KeychainStorage,
    private readonly run: Run,
    private readonly faults: Pick<Faults, 'before'>,
  ) {}

  get(key: string, service: string): Promise<string | undefined> {
    return this.#perform('get', () => this.storage.secrets.get(storageKeyOf(key, service)));
  }

  set(key: string, service: string, secret: string): Promise<void> {
    return this.#perform('set', () => {
      this.storage.secrets.set(storageKeyOf(key, service), secret);
    });
  }

  /**
   * Keeps a secret that already exists and returns it: adding "x" and then "y" under the same key
   * returns "x" both times. Reading and writing happen without an `await` between them, so of two
   * simultaneous calls the first one wins for both.
   */
  add(key: string, service: string, secret: string): Promise<string> {
    return this.#perform('add', () => {
      const { secrets } = this.storage;
      const storageKey = storageKeyOf(key, service);
      const stored = secrets.get(storageKey) ?? secret;
      secrets.set(storageKey, stored);
      return stored;
    });
  }

  remove(key: string, service: string): Promise<void> {
    return this.#perform('remove', () => {
      this.storage.secrets.delete(storageKeyOf(key, service));
    });
  }

  #perform<T>(operation: keyof Keychain, work: () => T): Promise<T> {
    return perform(this.run, () => {
      this.faults.before(`keychain.${operation}`);
      return work();
    });
  }
}

function storageKeyOf(key: string, service: string): string {
  // JSON keeps the two parts apart. Joined with a colon, service "a" with key "b:c" would equal
  // service "a:b" with key "c".
  return JSON.stringify([service, key]);
}
