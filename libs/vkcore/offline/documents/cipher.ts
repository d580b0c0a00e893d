import { Runtime } from '../../runtime/runtime.ts';
import { Cipher } from '../db/cipher.ts';
import { getDatabaseKey } from '../db/databaseKey.ts';

/** The random key from the keychain that encrypts all entries. It doesn't depend on a document's key. */
export class CacheKey {
  #key: Promise<{ readonly cipher: Cipher; readonly isNew: boolean }> | undefined;

  static get(): Promise<{ readonly cipher: Cipher; readonly isNew: boolean }> {
    const cacheKey = Runtime.current.get(CacheKey);
    cacheKey.#key ??= getDatabaseKey('recordCache').then(async ({ key, isNew }) => ({
      cipher: await Cipher.of(key),
      isNew,
    }));
    return cacheKey.#key;
  }
}

export async function encryptObject(entry: unknown, documentKey: string): Promise<string> {
  const text = JSON.stringify(entry);
  return (await CacheKey.get()).cipher.sealText(text, documentKey);
}

/**
 * Rejects if the data was changed, or was stored under another document key. The caller must know which type of entry
 * the key belongs to.
 */
export async function decryptObject<Entry>(data: string, documentKey: string): Promise<Entry> {
  return JSON.parse(await (await CacheKey.get()).cipher.openText(data, documentKey));
}
