/*
 * Gives the rest of the app read access to the company's settings. Every method goes through
 * `getAppSettings`, which asks the current metadata provider, and then picks one part of the
 * result. Nothing is kept here, so each call depends on what that provider returns at the time.
 */
import { Runtime } from '../runtime/runtime.ts';
import type { AppSettings, FeatureSettings, OfflineSettings } from './appSettings.ts';
import { MetadataProviderFactory } from './metadataProviderFactory.ts';

/**
 * `features` is optional, and without `NonNullable` the `keyof` below would accept no name at all.
 */
type Features = NonNullable<AppSettings['features']>;

/**
 * The company's settings. Methods return undefined for missing settings, and reject while the core has no application
 * definition.
 */
export class AppSettingsProvider {
  static getInstance(): AppSettingsProvider {
    return Runtime.current.get(AppSettingsProvider);
  }

  async getAppSettings(): Promise<AppSettings | undefined> {
    return (await MetadataProviderFactory.getInstance()).getAppSettings();
  }

  async getFeatureSettings(name: keyof Features): Promise<FeatureSettings | undefined> {
    // Missing settings, a missing `features` group and a missing entry all give undefined, so
    // callers can't tell them apart and must choose the default themselves.
    return (await this.getAppSettings())?.features?.[name];
  }

  async getOfflineSettings(): Promise<OfflineSettings | undefined> {
    return (await this.getAppSettings())?.offline;
  }

  getNotificationSettings(): Promise<FeatureSettings | undefined> {
    return this.getFeatureSettings('notifications');
  }

  getToastBannerSettings(): Promise<FeatureSettings | undefined> {
    return this.getFeatureSettings('toastBanner');
  }

  getLumafactSettings(): Promise<FeatureSettings | undefined> {
    return this.getFeatureSettings('lumafact');
  }

  getBotSettings(): Promise<FeatureSettings | undefined> {
    return this.getFeatureSettings('bot');
  }

  async getBotChannelIdAndServerUrl(): Promise<AppSettings['botChannel']> {
    // The channel is a setting of its own beside `features`, so it can be present even if the
    // `bot` entry is missing.
    return (await this.getAppSettings())?.botChannel;
  }

  async getLocalNotificationSettings(): Promise<AppSettings['localNotifications']> {
    return (await this.getAppSettings())?.localNotifications;
  }

  async getHomePageSettings(): Promise<AppSettings['homePage']> {
    return (await this.getAppSettings())?.homePage;
  }

  async getCardScanSettings(): Promise<AppSettings['cardScan']> {
    return (await this.getAppSettings())?.cardScan;
  }

  async getDclSettings(): Promise<AppSettings['dcl']> {
    return (await this.getAppSettings())?.dcl;
  }
}
