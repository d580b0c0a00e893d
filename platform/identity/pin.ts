import type { Keychain } from '../storage/keychain.ts';

interface StoredPin {
  readonly salt: string;
  readonly hash: string;
  readonly iterations: number;
  /** Wrong ones since the last right one. */
  readonly failures: number;
  /** Milliseconds since 1970. */
  readonly lastFailure: number;
}

/** Slow enough that somebody who has read the keychain needs long for all PINs. */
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

/** Milliseconds between a wrong PIN and the next look at one. Two slips cost nothing. */
export function delayAfter(failures: number): number {
  return failures < 3 ? 0 : Math.min(2 ** (failures - 2) * 1000, longestDelay);
}

/** The user's PIN, which nobody can read, not even here. */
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

  /** Takes the longer the more wrong ones came before, also when the app was restarted since. */
  async opens(pin: string): Promise<boolean> {
    const stored = await this.#read();
    if (!stored) return false;
    // A clock that was set back must not lock the user out.
    const since = Math.max(0, Date.now() - stored.lastFailure);
    await new Promise((resolve) => setTimeout(resolve, Math.max(0, delayAfter(stored.failures) - since)));
    // Counted before it is looked at, so that a killed app has not tried for nothing.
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
