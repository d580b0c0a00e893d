import { AppCacheManager } from '../definition/appCacheManager.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { announceDemoMode, demoOwner, exitDemoMode } from '../demo/changeOver.ts';
import type { VKCoreProperties } from '../model/coreProperties.ts';
import { beginLocalServices } from './backgroundServices.ts';
import { setUserLocale } from './userLocale.ts';

/**
 * Starts the demo that is stored on the device, whoever has signed in. Contacts no server, and leaves all users'
 * pending writes parked, because the queue of the demo will be deleted. If the demo was never loaded completely,
 * removes it and returns false.
 */
export async function resumeDemo(properties: VKCoreProperties): Promise<boolean> {
  if (AppCacheManager.getInstance().getCacheOwner() !== demoOwner) {
    await exitDemoMode();
    return false;
  }
  await setUserLocale(false, properties.channelLanguage);
  MetadataProviderFactory.release();
  const factory = await MetadataProviderFactory.getInstance();
  announceDemoMode();
  beginLocalServices(factory, (await UserSettingsProvider.getInstance().get('UserName')) ?? '', properties);
  return true;
}
