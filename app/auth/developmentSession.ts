import { Runtime } from 'vkcore';

// Where the sources are served, each change of one loads the page again, and the developer would have to sign in again. A
// release does nothing here: browsers keep no password.

interface Credentials {
  readonly username: string;
  readonly password: string;
}

const place = ['credentials', 'development'] as const;

export async function keepForReload(credentials: Credentials): Promise<void> {
  if (import.meta.env.MODE !== 'development') return;
  await Runtime.current.platform.keychain.set(...place, JSON.stringify(credentials));
}

/** Undefined unless this page was loaded again. */
export async function recallAfterReload(): Promise<Credentials | undefined> {
  if (import.meta.env.MODE !== 'development') return undefined;
  const [navigation] = performance.getEntriesByType('navigation');
  if (!(navigation instanceof PerformanceNavigationTiming) || navigation.type !== 'reload') return undefined;
  const kept = await Runtime.current.platform.keychain.get(...place);
  return kept === undefined ? undefined : JSON.parse(kept);
}
