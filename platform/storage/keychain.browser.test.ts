/*
 * Runs the shared keychain cases in the browser, then reads the raw `keychain` database to check
 * what someone with access to the storage would find. The deletion after each test removes the
 * wrapping key too, so each case starts by creating a new one.
 */
import { afterEach, expect, test } from 'vitest';
import { BrowserKeychain } from './keychain.browser.ts';
import { keychainCases } from './keychain.cases.ts';

const settled = (request: IDBRequest) =>
  new Promise<unknown>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

afterEach(() => settled(indexedDB.deleteDatabase('keychain')));

test.each(keychainCases)('a browser keychain $title', async ({ act, result }) => {
  expect(await act(new BrowserKeychain())).toEqual(result);
});

/**
 * IndexedDB lists store names in alphabetical order, so the values of `keys` come before those of
 * `secrets`. The connection must be closed, because the deletion after the test waits for it.
 */
async function storedValues(): Promise<readonly unknown[]> {
  const request = indexedDB.open('keychain');
  await settled(request);
  const database = request.result;
  const names = [...database.objectStoreNames];
  const values = await Promise.all(names.map((name) => settled(database.transaction(name).objectStore(name).getAll())));
  database.close();
  return values.flat();
}

test('neither a secret nor its key can be read from the storage', async () => {
  await new BrowserKeychain().set('token', 'crm', 'very secret');
  const [key, sealed, ...others] = await storedValues();
  expect(others).toEqual([]);
  if (!(key instanceof CryptoKey)) throw new Error('The first value is no key');
  // The key object can be read and used, but its bytes stay in the browser.
  await expect(crypto.subtle.exportKey('raw', key)).rejects.toThrow('not extractable');
  expect(sealed).toEqual({ iv: expect.any(Uint8Array), data: expect.any(ArrayBuffer) });
  const { data } = sealed as { data: ArrayBuffer };
  expect(new TextDecoder().decode(data)).not.toContain('secret');
});
