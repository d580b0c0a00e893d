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

/** Kept for the session under a key that the local database writes too, when it cannot serve. */
async function isOn(key: string, name: 'readEnabled' | 'writeEnabled' | 'deferredWritesEnabled'): Promise<boolean> {
  const session = WebStoreFactory.getSessionStore();
  const known = session.get(key);
  if (typeof known === 'boolean') return known;
  try {
    const settings = await AppSettingsProvider.getInstance().getOfflineSettings();
    // What was written meanwhile counts more.
    const answer = session.get(key) !== false && Boolean(settings?.[name]);
    // A loading that a change of user has cut short finds no settings, and must not decide for the session.
    if (settings) session.set(key, answer);
    return answer;
  } catch (error) {
    VKCoreLogger.getLogger().error('The offline settings could not be read: ', error);
    return false;
  }
}

/** Whether records are kept in the document database, as the app said at the start. A demonstration needs the queue. */
export const useDocumentStoreForCache = (): boolean =>
  CoreSession.current.properties?.useDocumentStoreForCache === true && !isInDemoMode();

/** Whether records may be kept on the device, and read there. */
export const isOfflineReadEnabled = () => isOn(readKey, 'readEnabled');

/** Whether changes may wait on the device for the server. */
export const isOfflineWriteEnabled = async () =>
  !useDocumentStoreForCache() && (await isOfflineReadEnabled()) && isOn(writeKey, 'writeEnabled');

/** Whether changes wait even while the device is online. */
export const isDeferredWriteEnabled = () => isOn(deferKey, 'deferredWritesEnabled');

/** Lets nobody read or write records on the device until the next start. */
export function closeLocalRecords(): void {
  const session = WebStoreFactory.getSessionStore();
  session.set(readKey, false);
  session.set(writeKey, false);
}

/** For a user who finds another one's data on the device: as `closeLocalRecords`, and for the saved searches too. */
export function closeFormerUsersData(): void {
  closeLocalRecords();
  WebStoreFactory.getSessionStore().set(closedKey, true);
  Runtime.current.forgetUser();
}

export const isFormerUsersDataClosed = (): boolean => WebStoreFactory.getSessionStore().get(closedKey) === true;

/** For when other app settings take over within a session. */
export function forgetOfflineSwitches(): void {
  WebStoreFactory.getSessionStore().delete([readKey, writeKey, deferKey]);
}
