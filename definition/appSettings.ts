import { homeCards } from './homeCards.ts';

const on = { enabled: true };

interface SettingsOptions {
  /** Off unless asked for: tests count requests. */
  readonly primingEnabled?: boolean | undefined;
  /** Where the company's assistant answers. Without one there is none. */
  readonly assistantHost?: string | undefined;
}

/** What the demonstration company sets for its users. */
export const appSettings = ({ primingEnabled = false, assistantHost }: SettingsOptions = {}) => ({
  feedbackURL: 'feedback@corvane.example',
  offline: { readEnabled: true, writeEnabled: true, deferredWritesEnabled: false, primingEnabled },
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
