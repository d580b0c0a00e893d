import { hexToBytes } from '@noble/hashes/utils.js';
import { Runtime } from '../../runtime/runtime.ts';
import { encodeBlob } from '../../stores/base64.ts';
import { getDatabaseKey } from '../db/databaseKey.ts';

const nonceLength = 12;

/** A document's key is no secret and takes no part in the cipher's. It binds an entry to its place. */
const algorithm = (iv: BufferSource, documentKey: string) => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(documentKey),
});

/** The random key of the keychain that all entries are enciphered with. */
export class CacheKey {
  #key: Promise<{ readonly key: CryptoKey; readonly isNew: boolean }> | undefined;

  static get(): Promise<{ readonly key: CryptoKey; readonly isNew: boolean }> {
    const own = Runtime.current.get(CacheKey);
    own.#key ??= getDatabaseKey('recordCache').then(async ({ key, isNew }) => {
      const bytes = new Uint8Array(hexToBytes(key));
      return { key: await crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, ['encrypt', 'decrypt']), isNew };
    });
    return own.#key;
  }
}

export async function encryptObject(entry: unknown, documentKey: string): Promise<string> {
  const nonce = crypto.getRandomValues(new Uint8Array(nonceLength));
  const plain = new TextEncoder().encode(JSON.stringify(entry));
  const sealed = await crypto.subtle.encrypt(algorithm(nonce, documentKey), (await CacheKey.get()).key, plain);
  return encodeBlob(new Blob([nonce, sealed]));
}

/** Fails for data that was changed, or stored under another key. What an entry is, its key tells. */
export async function decryptObject<Entry>(data: string, documentKey: string): Promise<Entry> {
  const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
  const cipher = algorithm(bytes.subarray(0, nonceLength), documentKey);
  const plain = await crypto.subtle.decrypt(cipher, (await CacheKey.get()).key, bytes.subarray(nonceLength));
  return JSON.parse(new TextDecoder().decode(plain));
}
