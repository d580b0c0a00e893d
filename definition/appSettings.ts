import { homeCards } from './homeCards.ts';

const on = { enabled: true };

export interface SettingsOptions {
  /** Off by default, because tests count requests. */
  readonly primingEnabled?: boolean | undefined;
  /** Decides what happens if two users change the same value. By default, the last write wins. */
  readonly conflictPolicy?: string | undefined;
  /** Host of the company's assistant. Without it, the app has no assistant. */
  readonly assistantHost?: string | undefined;
}

/** Settings of the demo company for its users. */
export const appSettings = ({ primingEnabled = false, conflictPolicy, assistantHost }: SettingsOptions = {}) => ({
  feedbackURL: 'feedback@corvane.example',
  offline: {
    readEnabled: true,
    writeEnabled: true,
    deferredWritesEnabled: false,
    primingEnabled,
    ...(conflictPolicy && { conflictPolicy }),
  },
  features: {
    notifications: on,
    toastBanner: on,
    recommendations: on,
    salesSuggestions: on,
    scripts: on,
    lumafact: on,
    bot: { enabled: assistantHost !== undefined },
  },
  ...(assistantHost && { botChannel: { serverUrl: assistantHost, channelId: 'sales-assistant' } }),
  localNotifications: { appointments: on },
  homePage: homeCards,
  cardScan: { enableCardScan: true, enableCardScanInRegion: ['all'] },
  dcl: { showLastSavedSearchOnField: true },
});
