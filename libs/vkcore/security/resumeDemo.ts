import { AppCacheManager } from '../definition/appCacheManager.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { announceDemoMode, demoOwner, exitDemoMode } from '../demo/changeOver.ts';
import type { VKCoreProperties } from '../model/coreProperties.ts';
import { beginLocalServices } from './backgroundServices.ts';
import { setUserLocale } from './userLocale.ts';

/**
 * Starts the demonstration that the device holds, no matter who has signed in: no server is asked, and nobody's writes
 * come back into a queue that will be thrown away. False when it was never built to its end, and is gone now.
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
