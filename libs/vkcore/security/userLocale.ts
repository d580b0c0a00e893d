import { Constants } from '../constants/index.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { isOffline } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Servers and preferences use the text "null" for a missing value. */
const hasValue = (locale: string | undefined): locale is string => Boolean(locale) && locale !== 'null';

/** Returns the preferred language of the device. */
export function getDeviceLocale(): string | undefined {
  return Runtime.current.platform.device.locales[0];
}

async function chooseLocale(channelLanguage: string | undefined): Promise<string | undefined> {
  if (hasValue(channelLanguage)) return channelLanguage;
  const companyLocale = await UserSettingsProvider.getInstance().getProfileOption('QHM_VKMOBILE_FORCE_LANGUAGE');
  return hasValue(companyLocale) ? companyLocale : getDeviceLocale();
}

/**
 * Stores the user's language tag. With `isFlushing`, a change of language also deletes stored texts in the old one. They
 * can't be downloaded again offline, so the language then stays until the next start with a connection.
 */
export async function storeUserLocale(locale: string | undefined, isFlushing: boolean): Promise<void> {
  if (!locale) return;
  const store = WebStoreFactory.getLocalStore();
  const tag = locale.replace('_', '-');
  const storedTag = store.get(Constants.USER_LOCALE);
  if (isFlushing && storedTag && storedTag !== tag) {
    if (isOffline()) return;
    VKCoreLogger.getLogger().info('User locale changed. Flushing describe metadata');
    await AppCacheManager.getInstance().flushLocaleCache();
  }
  store.set(Constants.USER_LOCALE, tag);
}

/** The app's language takes precedence over the company's, and the company's over the device's. */
export async function setUserLocale(isFlushing: boolean, channelLanguage?: string): Promise<void> {
  await storeUserLocale(await chooseLocale(channelLanguage), isFlushing);
}

interface ChannelInfo {
  readonly userLocale?: string;
  /** "yes" if the core has started. */
  readonly bootstrapCompleted?: string;
}

export const setChannelLocale = ({ userLocale, bootstrapCompleted }: ChannelInfo): Promise<void> =>
  storeUserLocale(userLocale, bootstrapCompleted === 'yes');
