import { AppCacheManager } from '../definition/appCacheManager.ts';
import { isInDemoMode } from '../definition/demoMode.ts';
import { downloadScripts, localRecords, traverseResources } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { closeFormerUsersData } from '../definition/offlineSwitches.ts';
import { TranslationMetaDataProvider } from '../definition/translationMetaDataProvider.ts';
import type { UserSettings } from '../definition/user/userDocuments.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { VKCoreProperties } from '../model/coreProperties.ts';
import { begin, beginServices } from './backgroundServices.ts';
import { findServer } from './serverReach.ts';
import { fetchUserAccess, fetchUserSettings } from './userFetches.ts';
import { setUserLocale } from './userLocale.ts';

const log = (text: string) => VKCoreLogger.getLogger().info(text);

/** Whose the data on the device is when a user signs in. "dropped" was another's, "closed" still is. */
type KeptData = 'own' | 'dropped' | 'closed';

async function claimData(settings: UserSettings): Promise<KeptData> {
  const caches = AppCacheManager.getInstance();
  if (!caches.isCacheOwerChanged(settings.UserName)) return 'own';
  const isOffline = DeviceInfoProvider.getInstance().isOffline();
  if (isOffline && caches.getCacheOwner()) {
    // Nothing can be read anew now, so it stays for its owner.
    closeFormerUsersData();
    return 'closed';
  }
  if (!isOffline) {
    log('Cache owner changed.!! Flushing all');
    await caches.flushAll();
    UserSettingsProvider.getInstance().setUserSettings(settings);
  }
  const owner = caches.getCurrentCacheOwner(settings.UserName);
  await (await import('./claimChoices.ts')).claimChoices(owner);
  // At once: the line may drop at any moment, and what this user then writes must not count as nobody's.
  caches.updateCacheOwner(owner);
  return isOffline ? 'own' : 'dropped';
}

async function bringUpToDate(factory: MetadataProviderFactory, kept: KeptData): Promise<void> {
  const caches = AppCacheManager.getInstance();
  void begin('The download of scripts', () => downloadScripts.current());
  await TranslationMetaDataProvider.getInstance().downloadTranslations();
  if (kept === 'own') {
    log('The cache is refreshed');
    const changed = await caches.refreshCache(factory);
    if (changed.length > 0) void begin('The reading of changed types', () => traverseResources.current(changed));
  } else {
    caches.updateTypeCacheHash(factory.getAppDefinition().typeLib);
  }
}

/** From an empty session to one in which the user can work. */
export async function startSession(properties: VKCoreProperties): Promise<void> {
  if (isInDemoMode() && (await (await import('./resumeDemo.ts')).resumeDemo(properties))) return;
  // It takes as long as several of the requests below, and the first screen waits for both.
  void begin('The opening of the database', () => localRecords.current.open());
  const device = DeviceInfoProvider.getInstance();
  await findServer();
  const settings = await fetchUserSettings(device);
  if (!settings) {
    const message = 'bootstrap() Failed. Unable to get local or remote or user settings';
    throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_USER_SETTINGS_ERROR, message);
  }
  const kept = await claimData(settings);
  await setUserLocale(kept !== 'dropped', properties.channelLanguage);
  MetadataProviderFactory.release();
  const factory = await MetadataProviderFactory.getInstance();
  if (!(await fetchUserAccess(device))) {
    const message = 'bootstrap() Failed. Unable to get local or remote or user access';
    throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_USER_ACCESS_ERROR, message);
  }
  // The device may have come online since: another user's data then waits for the next start.
  if (device.isOnline() && kept !== 'closed') await bringUpToDate(factory, kept);
  beginServices(factory, settings.UserName, properties);
}
