import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { CoreSession } from '../model/coreSession.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { AppSettingsProvider } from './appSettingsProvider.ts';
import { isInDemoMode } from './demoMode.ts';

const readKey = 'offline_readEnabled';
const writeKey = 'offline_writeEnabled';
const deferKey = 'deferred_write_enabled';
const closedKey = 'former_user_closed';

/**
 * Whether a setting is on. Stores the result for the session, under a key that `closeLocalRecords` may also set to
 * false.
 */
async function isOn(key: string, name: 'readEnabled' | 'writeEnabled' | 'deferredWritesEnabled'): Promise<boolean> {
  const session = WebStoreFactory.getSessionStore();
  const storedValue = session.get(key);
  if (typeof storedValue === 'boolean') return storedValue;
  try {
    const settings = await AppSettingsProvider.getInstance().getOfflineSettings();
    // If `closeLocalRecords` was called in the meantime, the setting stays off.
    const isEnabled = session.get(key) !== false && Boolean(settings?.[name]);
    // If a change of user has interrupted loading, there are no settings. That must not decide for the whole session.
    if (settings) session.set(key, isEnabled);
    return isEnabled;
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to read the offline settings: ', error);
    return false;
  }
}

/**
 * Whether records are stored in the document database, as chosen by the app at the start. Always false in a
 * demonstration, which needs the queue.
 */
export const useDocumentStoreForCache = (): boolean =>
  CoreSession.current.properties?.useDocumentStoreForCache === true && !isInDemoMode();

/** Whether records can be stored on the device, and read from it. */
export const isOfflineReadEnabled = () => isOn(readKey, 'readEnabled');

/** Whether changes can be queued on the device until the server is available. */
export const isOfflineWriteEnabled = async () =>
  !useDocumentStoreForCache() && (await isOfflineReadEnabled()) && isOn(writeKey, 'writeEnabled');

/** Whether changes are queued even while the device is online. */
export const isDeferredWriteEnabled = () => isOn(deferKey, 'deferredWritesEnabled');

/** Prevents all access to records on the device until the next start. */
export function closeLocalRecords(): void {
  const session = WebStoreFactory.getSessionStore();
  session.set(readKey, false);
  session.set(writeKey, false);
}

/**
 * Call this if the device has data of another user. Like `closeLocalRecords`, but also hides that user's saved
 * searches.
 */
export function closeFormerUsersData(): void {
  closeLocalRecords();
  WebStoreFactory.getSessionStore().set(closedKey, true);
  Runtime.current.forgetUser();
}

export const isFormerUsersDataClosed = (): boolean => WebStoreFactory.getSessionStore().get(closedKey) === true;

/** Call this when the app settings change within a session. */
export function forgetOfflineSwitches(): void {
  WebStoreFactory.getSessionStore().delete([readKey, writeKey, deferKey]);
}
