import { Runtime } from 'vkcore';

// In development, every change to a source file reloads the page. Storing the credentials saves developers from signing
// in again each time. Release builds do nothing here: they never store passwords in browsers.

interface Credentials {
  readonly username: string;
  readonly password: string;
}

const keychainEntry = ['credentials', 'development'] as const;

export async function storeForReload(credentials: Credentials): Promise<void> {
  if (import.meta.env.MODE !== 'development') return;
  await Runtime.current.platform.keychain.set(...keychainEntry, JSON.stringify(credentials));
}

/** Undefined unless the page was reloaded. */
export async function readAfterReload(): Promise<Credentials | undefined> {
  if (import.meta.env.MODE !== 'development') return undefined;
  const [navigation] = performance.getEntriesByType('navigation');
  if (!(navigation instanceof PerformanceNavigationTiming) || navigation.type !== 'reload') return undefined;
  const storedCredentials = await Runtime.current.platform.keychain.get(...keychainEntry);
  return storedCredentials === undefined ? undefined : JSON.parse(storedCredentials);
}
