/*
 * Encrypts secrets with AES-GCM before they reach one object store, while a second store holds the
 * one key that seals them all. That key is made on first use and found again afterwards. The
 * service and key name serve both as a record's address and as authenticated data, so reading must
 * rebuild exactly what writing used.
 */
import { answerOf, IndexedDatabase } from './indexedDatabase.ts';
import type { Keychain } from './keychain.ts';

interface Sealed {
  readonly iv: Uint8Array<ArrayBuffer>;
  readonly data: ArrayBuffer;
}

const keys = 'keys';
const secrets = 'secrets';
const wrappingKey = 'wrapping';

/** Keeps secrets in IndexedDB, sealed with a key that no script can read out of the browser. */
export class BrowserKeychain implements Keychain {
  readonly #storage = new IndexedDatabase('keychain', [keys, secrets], 'strict');

  async get(key: string, service: string): Promise<string | undefined> {
    const sealed = await this.#storage.read((transaction) =>
      answerOf<Sealed | undefined>(transaction.objectStore(secrets).get([service, key])),
    );
    if (!sealed) return undefined;
    const cipher = cipherFor(key, service, sealed.iv);
    // Rejects, rather than giving undefined, if the data, the IV or the names don't match what was
    // sealed.
    return new TextDecoder().decode(await crypto.subtle.decrypt(cipher, await this.#openKey(), sealed.data));
  }

  async set(key: string, service: string, secret: string): Promise<void> {
    // AES-GCM needs a new IV for each encryption with the same key, even when a secret is
    // overwritten.
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const cipher = cipherFor(key, service, iv);
    const data = await crypto.subtle.encrypt(cipher, await this.#openKey(), new TextEncoder().encode(secret));
    const sealed: Sealed = { iv, data };
    await this.#storage.write((transaction) => answerOf(transaction.objectStore(secrets).put(sealed, [service, key])));
  }

  remove(key: string, service: string): Promise<void> {
    return this.#storage.write((transaction) => answerOf(transaction.objectStore(secrets).delete([service, key])));
  }

  async #openKey(): Promise<CryptoKey> {
    const find = (transaction: IDBTransaction) =>
      answerOf<CryptoKey | undefined>(transaction.objectStore(keys).get(wrappingKey));
    const found = await this.#storage.read(find);
    if (found) return found;
    // Made before the write transaction opens, because IndexedDB commits a transaction that sits
    // idle while other promises settle.
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
    return this.#storage.write(async (transaction) => {
      // Somebody else may have been first, and have sealed a secret with that key already.
      const first = await find(transaction);
      if (first) return first;
      transaction.objectStore(keys).put(made, wrappingKey);
      return made;
    });
  }
}

/** Binds a sealed secret to its place, so that it opens nowhere else. */
function cipherFor(key: string, service: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  // JSON keeps the two names apart: "a" with "bc" and "ab" with "c" would both join to "abc".
  // Changing this format makes stored secrets unreadable.
  return { name: 'AES-GCM', iv, additionalData: new TextEncoder().encode(JSON.stringify([service, key])) };
}
