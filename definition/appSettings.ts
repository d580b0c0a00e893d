import { homeCards } from './homeCards.ts';

const on = { enabled: true };

/** What the demonstration company sets for its users. Priming is off unless asked for: tests count requests. */
export const appSettings = ({ primingEnabled = false } = {}) => ({
  feedbackURL: 'feedback@corvane.example',
  offline: { readEnabled: true, writeEnabled: true, deferredWritesEnabled: false, primingEnabled },
  features: {
    notifications: on,
    toastBanner: on,
    recommendations: on,
    salesSuggestions: on,
    scripts: on,
    lumafact: on,
    bot: { enabled: false },
  },
  localNotifications: { appointments: on },
  homePage: homeCards,
  cardScan: { enableCardScan: true, enableCardScanInRegion: ['all'] },
  dcl: { showLastSavedSearchOnField: true },
});
