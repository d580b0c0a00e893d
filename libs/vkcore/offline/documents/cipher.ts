import { Runtime } from '../../runtime/runtime.ts';
import { Cipher } from '../db/cipher.ts';
import { getDatabaseKey } from '../db/databaseKey.ts';

/** The random key of the keychain that all entries are enciphered with. A document's key takes no part in it. */
export class CacheKey {
  #key: Promise<{ readonly cipher: Cipher; readonly isNew: boolean }> | undefined;

  static get(): Promise<{ readonly cipher: Cipher; readonly isNew: boolean }> {
    const own = Runtime.current.get(CacheKey);
    own.#key ??= getDatabaseKey('recordCache').then(async ({ key, isNew }) => ({
      cipher: await Cipher.of(key),
      isNew,
    }));
    return own.#key;
  }
}

export async function encryptObject(entry: unknown, documentKey: string): Promise<string> {
  const text = JSON.stringify(entry);
  return (await CacheKey.get()).cipher.sealText(text, documentKey);
}

/** Fails for data that was changed, or stored under another key. What an entry is, its key tells. */
export async function decryptObject<Entry>(data: string, documentKey: string): Promise<Entry> {
  return JSON.parse(await (await CacheKey.get()).cipher.openText(data, documentKey));
}
