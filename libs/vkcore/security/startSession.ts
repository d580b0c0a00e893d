import { AppCacheManager } from '../definition/appCacheManager.ts';
import { isInDemoMode } from '../definition/demoMode.ts';
import { downloadScripts, localRecords, searchService, traverseResources } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { closeFormerUsersData, forgetOfflineSwitches } from '../definition/offlineSwitches.ts';
import { TranslationMetaDataProvider } from '../definition/translationMetaDataProvider.ts';
import { AccessControlProvider } from '../definition/user/accessControlProvider.ts';
import type { UserSettings } from '../definition/user/userDocuments.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { VKCoreProperties } from '../model/coreProperties.ts';
import { begin, beginLocalServices, beginServerServices, publishDefinition } from './backgroundServices.ts';
import { claimChoices } from './claimChoices.ts';
import { findServer, isOfflineReadEnabledFromCachedAppDef } from './serverReach.ts';
import { fetchUserAccess, fetchUserSettings } from './userFetches.ts';
import { setUserLocale } from './userLocale.ts';

const log = (text: string) => VKCoreLogger.getLogger().info(text);

/** Whose the data on the device is when a user signs in. "dropped" was another's, "closed" still is. */
type KeptData = 'own' | 'dropped' | 'closed';

/** `giveBack` lets the one before be known again, when another tab still works for them. */
async function claimData(settings: UserSettings, giveBack: () => void): Promise<KeptData> {
  const caches = AppCacheManager.getInstance();
  if (!caches.getCacheOwner()) caches.updateCacheOwner(await localRecords.current.readOwner());
  if (!caches.isCacheOwerChanged(settings.UserName)) return 'own';
  const isOffline = DeviceInfoProvider.getInstance().isOffline();
  if (isOffline && caches.getCacheOwner()) {
    // Nothing can be read again now, so it stays for its owner.
    closeFormerUsersData();
    return 'closed';
  }
  if (!isOffline) {
    await localRecords.current.claim().catch((error: unknown) => {
      giveBack();
      throw error;
    });
    log('Cache owner changed.!! Flushing all');
    await caches.flushAll();
    UserSettingsProvider.getInstance().setUserSettings(settings);
  }
  const owner = caches.getCurrentCacheOwner(settings.UserName);
  await claimChoices(owner);
  // At once: the line may drop at any moment, and what this user then writes must not count as nobody's.
  caches.updateCacheOwner(owner);
  return isOffline ? 'own' : 'dropped';
}

async function refreshDefinitionData(factory: MetadataProviderFactory, kept: KeptData): Promise<void> {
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

/** Whether the device keeps data of the user who signs in. Who comes by the company's sign-in is known to the server alone. */
async function isOwnDevice(device: DeviceInfoProvider): Promise<boolean> {
  const provider = UserSettingsProvider.getInstance();
  const settings = provider.areOwnSettingsKnown() ? provider.getLocalUserSettings() : await fetchUserSettings(device);
  return settings !== undefined && !AppCacheManager.getInstance().isCacheOwerChanged(settings.UserName);
}

/** What the device has to begin with. Undefined when the user has to wait for the server. */
async function openKeptData({ startsFromDevice }: VKCoreProperties): Promise<MetadataProviderFactory | undefined> {
  const device = DeviceInfoProvider.getInstance();
  if (!startsFromDevice || device.isOffline() || !(await isOfflineReadEnabledFromCachedAppDef())) return undefined;
  if (!AccessControlProvider.getInstance().getLocalUserAccess() || !(await isOwnDevice(device))) return undefined;
  return MetadataProviderFactory.openStored();
}

/** Sends what is asked next, as soon as the user's rights are known: the home page waits for the answers. */
function askAhead(kept: KeptData): void {
  void begin('The early download of translations', () => TranslationMetaDataProvider.getInstance().askEarly());
  if (kept === 'dropped') void begin('The early look at the search service', () => searchService.current.askEarly());
}

/** Learns from the server who the user is, and what the app shall be for them. `kept` is what they work with meanwhile. */
async function meetServer(
  { channelLanguage }: VKCoreProperties,
  over: AbortSignal,
  giveBack: () => void,
  kept?: MetadataProviderFactory,
): Promise<{ readonly factory: MetadataProviderFactory; readonly userName: string }> {
  const device = DeviceInfoProvider.getInstance();
  const asked = fetchUserSettings(device);
  // Without a server it does not matter how that ends.
  asked.catch(() => {});
  // With data on the device, it depends on the user what it still has of the definition.
  const prepared =
    kept || AppCacheManager.getInstance().getCacheOwner() ? undefined : MetadataProviderFactory.prepare();
  await findServer(over);
  const settings = await (device.isOffline() ? fetchUserSettings(device) : asked);
  over.throwIfAborted();
  if (!settings) {
    const message = 'bootstrap() Failed. Unable to get local or remote or user settings';
    throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_USER_SETTINGS_ERROR, message);
  }
  const data = await claimData(settings, giveBack);
  await setUserLocale(data !== 'dropped', channelLanguage);
  if (!kept) MetadataProviderFactory.release();
  else if (await kept.renew()) forgetOfflineSwitches();
  const factory = kept ?? (await MetadataProviderFactory.getInstance(prepared));
  over.throwIfAborted();
  if (!kept && device.isOnline() && data !== 'closed') askAhead(data);
  if (!(await fetchUserAccess(device))) {
    const message = 'bootstrap() Failed. Unable to get local or remote or user access';
    throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_USER_ACCESS_ERROR, message);
  }
  // The device may have come online since: another user's data then waits for the next start.
  if (device.isOnline() && data !== 'closed') await refreshDefinitionData(factory, data);
  over.throwIfAborted();
  return { factory, userName: settings.UserName };
}

/**
 * From an empty session to one in which the user can work. Returns what is still to be done then. `over` is aborted when
 * the next session begins.
 */
export async function startSession(properties: VKCoreProperties, over: AbortSignal): Promise<() => Promise<boolean>> {
  const nothing = async () => false;
  if (isInDemoMode() && (await (await import('./resumeDemo.ts')).resumeDemo(properties))) return nothing;
  // It takes as long as several of the requests below, and the first screen waits for both.
  void begin('The opening of the database', () => localRecords.current.open());
  const giveBack = UserSettingsProvider.getInstance().remember();
  const kept = await openKeptData(properties);
  if (!kept) {
    const { factory, userName } = await meetServer(properties, over, giveBack);
    beginLocalServices(factory, userName, properties);
    beginServerServices(properties);
    return nothing;
  }
  const userName = UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName ?? '';
  beginLocalServices(kept, userName, properties);
  return async () => {
    await begin('The look for news of the server', async () => {
      await meetServer(properties, over, giveBack, kept);
      publishDefinition(kept, properties.clientVersion);
    });
    if (!over.aborted) beginServerServices(properties);
    return !over.aborted;
  };
}
