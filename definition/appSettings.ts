import { homeCards } from './homeCards.ts';

const on = { enabled: true };

/** What the demonstration company sets for its users. */
export const appSettings = () => ({
  feedbackURL: 'feedback@corvane.example',
  offline: { readEnabled: true, writeEnabled: true, deferredWritesEnabled: false },
  features: {
    notifications: on,
    toastBanner: on,
    recommendations: on,
    salesSuggestions: on,
    scripts: on,
    lumafact: { enabled: false },
    bot: { enabled: false },
  },
  localNotifications: { appointments: on },
  homePage: homeCards,
  cardScan: { enableCardScan: true, enableCardScanInRegion: ['all'] },
  dcl: { showLastSavedSearchOnField: true },
});
