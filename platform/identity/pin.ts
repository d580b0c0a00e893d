import type { Keychain } from '../storage/keychain.ts';

interface StoredPin {
  readonly salt: string;
  readonly hash: string;
  readonly iterations: number;
  /** Number of wrong PINs since the last correct one. */
  readonly failures: number;
  /** Milliseconds since 1970. */
  readonly lastFailure: number;
}

/** High enough that trying all PINs takes long, even for somebody who has read the keychain. */
const iterations = 600_000;
const longestDelay = 5 * 60_000;
const key = 'pin';

const toHex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

async function hash(pin: string, salt: string, rounds: number): Promise<string> {
  const utf8 = new TextEncoder();
  const material = await crypto.subtle.importKey('raw', utf8.encode(pin), 'PBKDF2', false, ['deriveBits']);
  const parameters = { name: 'PBKDF2', hash: 'SHA-256', salt: utf8.encode(salt), iterations: rounds };
  return toHex(new Uint8Array(await crypto.subtle.deriveBits(parameters, material, 256)));
}

/**
 * Returns the minimum time between a wrong PIN and the next check, in milliseconds. The first two mistakes cause no
 * delay.
 */
export function delayAfter(failures: number): number {
  return failures < 3 ? 0 : Math.min(2 ** (failures - 2) * 1000, longestDelay);
}

/** Stores only a hash of the user's PIN, so that nobody can read it. */
export class PinLock {
  constructor(
    private readonly keychain: Keychain,
    private readonly service: string,
  ) {}

  async isSet(): Promise<boolean> {
    return (await this.#read()) !== undefined;
  }

  async set(pin: string): Promise<void> {
    const salt = toHex(crypto.getRandomValues(new Uint8Array(16)));
    await this.#write({ salt, iterations, hash: await hash(pin, salt, iterations), failures: 0, lastFailure: 0 });
  }

  remove(): Promise<void> {
    return this.keychain.remove(key, this.service);
  }

  /** Whether the PIN is correct. The check takes longer after each wrong PIN, even if the app has restarted since. */
  async verify(pin: string): Promise<boolean> {
    const stored = await this.#read();
    if (!stored) return false;
    // A clock that was set back must not lock the user out.
    const elapsed = Math.max(0, Date.now() - stored.lastFailure);
    await new Promise((resolve) => setTimeout(resolve, Math.max(0, delayAfter(stored.failures) - elapsed)));
    // Counts the attempt before the check, so that it also counts if the app is killed.
    await this.#write({ ...stored, failures: stored.failures + 1, lastFailure: Date.now() });
    const isRight = (await hash(pin, stored.salt, stored.iterations)) === stored.hash;
    if (isRight) await this.#write({ ...stored, failures: 0, lastFailure: 0 });
    return isRight;
  }

  async #read(): Promise<StoredPin | undefined> {
    const text = await this.keychain.get(key, this.service);
    return text ? JSON.parse(text) : undefined;
  }

  #write(pin: StoredPin): Promise<void> {
    return this.keychain.set(key, this.service, JSON.stringify(pin));
  }
}
