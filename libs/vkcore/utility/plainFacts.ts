import { Constants } from '../constants/index.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { keepUserLocale } from '../security/userLocale.ts';
import { LanguageCodeMapper } from '../util/languageCodeMapper.ts';

export const isOnline = (): boolean => DeviceInfoProvider.getInstance().isOnline();
export const isOffline = (): boolean => DeviceInfoProvider.getInstance().isOffline();

/** How requests name this kind of client. */
export const getRequestChannelName = (): string => Constants.REQUEST_CHANNEL_NAME;

/** 0 is January. */
export const getCurrentMonth = (): number => new Date().getMonth();

export const getTimestamp = (): number => Date.now();

/** The search service's name of a language. */
export const getMappedUserLocale = (locale?: string): string => LanguageCodeMapper.getMappedUserLocale(locale);

interface ChannelInfo {
  readonly userLocale?: string;
  /** "yes" once the core has started. */
  readonly bootstrapCompleted?: string;
}

export const setChannelLocale = ({ userLocale, bootstrapCompleted }: ChannelInfo): Promise<void> =>
  keepUserLocale(userLocale, bootstrapCompleted === 'yes');
