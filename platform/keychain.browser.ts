import type { Keychain } from './keychain.ts';

interface Sealed {
  readonly iv: Uint8Array<ArrayBuffer>;
  readonly data: ArrayBuffer;
}

const databaseName = 'keychain';
const keys = 'keys';
const secrets = 'secrets';
const wrappingKey = 'wrapping';

/** Keeps secrets in IndexedDB, sealed with a key that no script can read out of the browser. */
export class BrowserKeychain implements Keychain {
  get(key: string, service: string): Promise<string | undefined> {
    return withDatabase(async (database) => {
      const sealed = await run<Sealed | undefined>(database, secrets, 'readonly', (store) => store.get([service, key]));
      if (!sealed) return undefined;
      const cipher = cipherFor(key, service, sealed.iv);
      return new TextDecoder().decode(await crypto.subtle.decrypt(cipher, await openKey(database), sealed.data));
    });
  }

  set(key: string, service: string, secret: string): Promise<void> {
    return withDatabase(async (database) => {
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const cipher = cipherFor(key, service, iv);
      const data = await crypto.subtle.encrypt(cipher, await openKey(database), new TextEncoder().encode(secret));
      const sealed: Sealed = { iv, data };
      await run(database, secrets, 'readwrite', (store) => store.put(sealed, [service, key]));
    });
  }

  remove(key: string, service: string): Promise<void> {
    return withDatabase((database) =>
      run<undefined>(database, secrets, 'readwrite', (store) => store.delete([service, key])),
    );
  }
}

/** Binds a sealed secret to its place, so that it opens nowhere else. */
function cipherFor(key: string, service: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  return { name: 'AES-GCM', iv, additionalData: new TextEncoder().encode(JSON.stringify([service, key])) };
}

async function openKey(database: IDBDatabase): Promise<CryptoKey> {
  const find = () => run<CryptoKey | undefined>(database, keys, 'readonly', (store) => store.get(wrappingKey));
  const found = await find();
  if (found) return found;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  try {
    await run(database, keys, 'readwrite', (store) => store.add(made, wrappingKey));
    return made;
  } catch (error) {
    // Somebody else was first, and may have sealed a secret with that key already.
    const first = await find();
    if (first) return first;
    throw error;
  }
}

async function withDatabase<T>(work: (database: IDBDatabase) => Promise<T>): Promise<T> {
  const request = indexedDB.open(databaseName, 1);
  request.onupgradeneeded = () => {
    request.result.createObjectStore(keys);
    request.result.createObjectStore(secrets);
  };
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
  try {
    return await work(database);
  } finally {
    database.close();
  }
}

/** One request in a transaction of its own, answered once it is stored. */
function run<T>(
  database: IDBDatabase,
  storeName: string,
  mode: IDBTransactionMode,
  start: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(storeName, mode);
    const request = start(transaction.objectStore(storeName));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error);
  });
}
