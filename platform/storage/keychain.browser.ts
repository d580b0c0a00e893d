/*
 * Encrypts each secret with AES-GCM before it goes to IndexedDB, and decrypts it after reading.
 * One object store holds the single wrapping key, the other the sealed secrets under `[service,
 * key]`. Encryption, decryption and key creation happen outside the transactions, because a
 * transaction ends as soon as its callback awaits anything but a request.
 */
import { IndexedDatabase, resultOf } from './indexedDatabase.ts';
import type { Keychain } from './keychain.ts';

/**
 * Decryption needs the same `iv` as encryption, so it's stored next to the data. It needn't be
 * secret.
 */
interface Sealed {
  readonly iv: Uint8Array<ArrayBuffer>;
  readonly data: ArrayBuffer;
}

const keys = 'keys';
const secrets = 'secrets';
const wrappingKey = 'wrapping';

/** Stores secrets in IndexedDB, encrypted with a key that no script can export from the browser. */
export class BrowserKeychain implements Keychain {
  readonly #storage = new IndexedDatabase('keychain', [keys, secrets], 'strict');

  async get(key: string, service: string): Promise<string | undefined> {
    const sealed = await this.#storage.read((transaction) => findSecret(transaction, key, service));
    // An empty secret is still a `Sealed` object, so only a missing one gives `undefined`.
    return sealed && this.#unseal(sealed, key, service);
  }

  async set(key: string, service: string, secret: string): Promise<void> {
    const sealed = await this.#seal(key, service, secret);
    await this.#storage.write((transaction) => resultOf(transaction.objectStore(secrets).put(sealed, [service, key])));
  }

  async add(key: string, service: string, secret: string): Promise<string> {
    const sealed = await this.#seal(key, service, secret);
    // Looking and storing share one write transaction. IndexedDB runs overlapping write
    // transactions one after another, so two tabs can't both find the place empty. The secret
    // sealed above is dropped if another one is there.
    const existing = await this.#storage.write(async (transaction) => {
      const existing = await findSecret(transaction, key, service);
      if (!existing) transaction.objectStore(secrets).put(sealed, [service, key]);
      return existing;
    });
    return existing ? this.#unseal(existing, key, service) : secret;
  }

  remove(key: string, service: string): Promise<void> {
    return this.#storage.write((transaction) => resultOf(transaction.objectStore(secrets).delete([service, key])));
  }

  async #seal(key: string, service: string, secret: string): Promise<Sealed> {
    // AES-GCM loses its protection if two texts are encrypted with the same key and `iv`, so each
    // call draws a new one.
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const cipher = cipherFor(key, service, iv);
    return { iv, data: await crypto.subtle.encrypt(cipher, await this.#openKey(), new TextEncoder().encode(secret)) };
  }

  async #unseal({ iv, data }: Sealed, key: string, service: string): Promise<string> {
    const plain = await crypto.subtle.decrypt(cipherFor(key, service, iv), await this.#openKey(), data);
    return new TextDecoder().decode(plain);
  }

  /**
   * Looks for the key, creates one if it's missing, and looks again before storing it. If two tabs
   * both find none, each generates a key, but the second to write gets the key of the first and
   * drops its own.
   */
  async #openKey(): Promise<CryptoKey> {
    const findKey = (transaction: IDBTransaction) =>
      resultOf<CryptoKey | undefined>(transaction.objectStore(keys).get(wrappingKey));
    const found = await this.#storage.read(findKey);
    if (found) return found;
    // `false` makes the key impossible to export, even for this page. IndexedDB can store it
    // nevertheless.
    const newKey = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
    return this.#storage.write(async (transaction) => {
      // Another tab may have created the key in the meantime, and may have encrypted a secret with it already.
      const existingKey = await findKey(transaction);
      if (existingKey) return existingKey;
      transaction.objectStore(keys).put(newKey, wrappingKey);
      return newKey;
    });
  }
}

const findSecret = (transaction: IDBTransaction, key: string, service: string) =>
  resultOf<Sealed | undefined>(transaction.objectStore(secrets).get([service, key]));

/** Ties an encrypted secret to its key and service, so that it can't be decrypted as another one. */
function cipherFor(key: string, service: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  // JSON keeps the two names apart: `["ab","c"]` and `["a","bc"]` differ, although both join to
  // "abc".
  return { name: 'AES-GCM', iv, additionalData: new TextEncoder().encode(JSON.stringify([service, key])) };
}
