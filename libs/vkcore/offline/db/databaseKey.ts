import { KeychainManager } from '../../device/keychainManager.ts';

/** Returns the key that encrypts a database. It's random, and stored only in the device's keychain. */
export async function getDatabaseKey(
  name = 'Mobile.db',
  service = 'database',
): Promise<{ readonly key: string; readonly isNew: boolean }> {
  const keychain = KeychainManager.getInstance();
  const storedKey = await keychain.getKey(name, service);
  if (storedKey) return { key: storedKey, isNew: false };
  const bytes = crypto.getRandomValues(new Uint8Array(32));
  const newKey = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  // Another tab may have created a key at the same moment, and opened the database with it.
  const key = await keychain.addKey(name, service, newKey);
  return { key, isNew: key === newKey };
}
