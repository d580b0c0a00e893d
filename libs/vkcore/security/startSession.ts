import { AppCacheManager } from '../definition/appCacheManager.ts';
import { isInDemoMode } from '../definition/demoMode.ts';
import { downloadScripts, localRecords, searchService, traverseResources } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { closeFormerUsersData, forgetOfflineSwitches } from '../definition/offlineSwitches.ts';
import { TranslationMetaDataProvider } from '../definition/translationMetaDataProvider.ts';
import { AccessControlProvider } from '../definition/user/accessControlProvider.ts';
import type { UserSettings } from '../definition/user/userDocuments.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { DeviceInfoProvider, isOffline } from '../device/deviceInfoProvider.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { VKCoreProperties } from '../model/coreProperties.ts';
import { beginLocalServices, beginServerServices, publishDefinition, runInBackground } from './backgroundServices.ts';
import { deletePreviousUserPreferences } from './deletePreviousUserPreferences.ts';
import { findServer, isOfflineReadEnabledFromCachedAppDef } from './serverReach.ts';
import { fetchUserAccess, fetchUserSettings } from './userFetches.ts';
import { setUserLocale } from './userLocale.ts';

const log = (text: string) => VKCoreLogger.getLogger().info(text);

/**
 * Owner of the stored data when a user signs in: the same user ("own"), or another one, whose data has been deleted
 * ("dropped") or stays and can't be opened ("closed").
 */
type StoredDataState = 'own' | 'dropped' | 'closed';

/**
 * Deletes the stored data if it belongs to another user. If another tab still works for that user, calls
 * `restorePreviousSettings` and throws.
 */
async function claimData(settings: UserSettings, restorePreviousSettings: () => void): Promise<StoredDataState> {
  const caches = AppCacheManager.getInstance();
  if (!caches.getCacheOwner()) caches.updateCacheOwner(await localRecords.current.readOwner());
  if (!caches.isCacheOwerChanged(settings.UserName)) return 'own';
  const wasOffline = isOffline();
  if (wasOffline && caches.getCacheOwner()) {
    // The data can't be downloaded again now, so it stays for its owner.
    closeFormerUsersData();
    return 'closed';
  }
  if (!wasOffline) {
    await localRecords.current.claim().catch((error: unknown) => {
      restorePreviousSettings();
      throw error;
    });
    log('Cache owner changed.!! Flushing all');
    await caches.flushAll();
    UserSettingsProvider.getInstance().setUserSettings(settings);
  }
  const owner = caches.getCurrentCacheOwner(settings.UserName);
  await deletePreviousUserPreferences(owner);
  // Must happen right away: the connection may drop at any moment, and this user's writes must not be stored without an
  // owner.
  caches.updateCacheOwner(owner);
  return wasOffline ? 'own' : 'dropped';
}

async function refreshDefinitionData(factory: MetadataProviderFactory, dataState: StoredDataState): Promise<void> {
  const caches = AppCacheManager.getInstance();
  void runInBackground('The download of scripts', () => downloadScripts.current());
  await TranslationMetaDataProvider.getInstance().downloadTranslations();
  if (dataState === 'own') {
    log('The cache is refreshed');
    const changedTypes = await caches.refreshCache(factory);
    if (changedTypes.length > 0)
      void runInBackground('The download of changed types', () => traverseResources.current(changedTypes));
  } else {
    await caches.updateTypeCacheHash(factory.getAppDefinition().typeLib);
  }
}

/**
 * Whether the stored data belongs to the user who is signing in. With single sign-on, only the server knows who that
 * is.
 */
async function isOwnDevice(device: DeviceInfoProvider): Promise<boolean> {
  const provider = UserSettingsProvider.getInstance();
  const settings = provider.areOwnSettingsKnown() ? provider.getLocalUserSettings() : await fetchUserSettings(device);
  return settings !== undefined && !AppCacheManager.getInstance().isCacheOwerChanged(settings.UserName);
}

/** Opens the stored data that a session can start with. Undefined if the user has to wait for the server. */
async function openStoredData({ startsFromDevice }: VKCoreProperties): Promise<MetadataProviderFactory | undefined> {
  const device = DeviceInfoProvider.getInstance();
  if (!startsFromDevice || device.isOffline() || !(await isOfflineReadEnabledFromCachedAppDef())) return undefined;
  if (!AccessControlProvider.getInstance().getLocalUserAccess() || !(await isOwnDevice(device))) return undefined;
  return MetadataProviderFactory.openStored();
}

/** Sends some requests before the user's permissions are known, because the home page waits for the answers. */
function sendEarlyRequests(dataState: StoredDataState): void {
  void runInBackground('The early download of translations', () =>
    TranslationMetaDataProvider.getInstance().askEarly(),
  );
  if (dataState === 'dropped')
    void runInBackground('The early request to the search service', () => searchService.current.requestEntitiesEarly());
}

/**
 * Identifies the user with the server, and gets the application definition for them. If the user already works with a
 * stored definition, pass that as `storedDefinition`.
 */
async function updateFromServer(
  { channelLanguage }: VKCoreProperties,
  sessionEnded: AbortSignal,
  restorePreviousSettings: () => void,
  storedDefinition?: MetadataProviderFactory,
): Promise<{ readonly factory: MetadataProviderFactory; readonly userName: string }> {
  const device = DeviceInfoProvider.getInstance();
  const settingsRequest = fetchUserSettings(device);
  // Prevents an unhandled rejection, because nothing awaits this request if the server can't be reached.
  settingsRequest.catch(() => {});
  // If the device has stored data, this must wait until the user is known: another user's definition is deleted first.
  const preparedDefinition =
    storedDefinition || AppCacheManager.getInstance().getCacheOwner() ? undefined : MetadataProviderFactory.prepare();
  await findServer(sessionEnded);
  const settings = await (device.isOffline() ? fetchUserSettings(device) : settingsRequest);
  sessionEnded.throwIfAborted();
  if (!settings) {
    const message = 'bootstrap() Failed. Unable to get local or remote or user settings';
    throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_USER_SETTINGS_ERROR, message);
  }
  const dataState = await claimData(settings, restorePreviousSettings);
  await setUserLocale(dataState !== 'dropped', channelLanguage);
  if (!storedDefinition) MetadataProviderFactory.release();
  else if (await storedDefinition.renew()) forgetOfflineSwitches();
  const factory = storedDefinition ?? (await MetadataProviderFactory.getInstance(preparedDefinition));
  sessionEnded.throwIfAborted();
  if (!storedDefinition && device.isOnline() && dataState !== 'closed') sendEarlyRequests(dataState);
  if (!(await fetchUserAccess(device))) {
    const message = 'bootstrap() Failed. Unable to get local or remote or user access';
    throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_USER_ACCESS_ERROR, message);
  }
  // If the device has come online in the meantime, another user's data stays until the next start.
  if (device.isOnline() && dataState !== 'closed') await refreshDefinitionData(factory, dataState);
  sessionEnded.throwIfAborted();
  return { factory, userName: settings.UserName };
}

/**
 * Starts a session with which the user can work. Returns a function that does the remaining work. `sessionEnded` is
 * aborted when the session ends.
 */
export async function startSession(
  properties: VKCoreProperties,
  sessionEnded: AbortSignal,
): Promise<() => Promise<boolean>> {
  const noFurtherWork = async () => false;
  if (isInDemoMode() && (await (await import('./resumeDemo.ts')).resumeDemo(properties))) return noFurtherWork;
  // Begins early, because it takes as long as several of the requests below, and the first screen needs both.
  void runInBackground('The opening of the database', () => localRecords.current.open());
  const restorePreviousSettings = UserSettingsProvider.getInstance().createRestore();
  const storedDefinition = await openStoredData(properties);
  if (!storedDefinition) {
    const { factory, userName } = await updateFromServer(properties, sessionEnded, restorePreviousSettings);
    beginLocalServices(factory, userName, properties);
    beginServerServices(properties);
    return noFurtherWork;
  }
  const userName = UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName ?? '';
  beginLocalServices(storedDefinition, userName, properties);
  return async () => {
    await runInBackground('The update from the server', async () => {
      await updateFromServer(properties, sessionEnded, restorePreviousSettings, storedDefinition);
      publishDefinition(storedDefinition, properties.clientVersion);
    });
    if (!sessionEnded.aborted) beginServerServices(properties);
    return !sessionEnded.aborted;
  };
}
