import { topic } from './translate.ts';

/** Texts of the banner about the connection and pending changes. */
export const say = topic({
  syncBanner: {
    CONNECTION: 'Back online',
    SIGN_IN: 'Sign in to sync',
    SYNC_INFO_PLURAL: '{0} pending',
    OBJECTS_FAILED_TO_SYNC: '{0} changes didn’t sync',
    OBJECT_FAILED_TO_SYNC: '1 change didn’t sync',
    SYNC_QUEUE_PLURAL: '{0} pending changes',
    SYNC_QUEUE_SINGULAR: '1 pending change',
    SYNC_QUEUE_EMPTY: 'Offline',
    LAST_SYNC_INFO: 'Synced',
    CONNECTION_LOST: 'You’re offline',
    OFFLINE_INFO: 'Keep working with what’s on this phone. Your changes will sync when you’re back online.',
    OFFLINE_OTHER_TAB:
      'Keep working in the other tab of this browser. Only that tab can save changes while you’re offline.',
    OFFLINE_READ_ONLY: 'You can make changes again when you’re back online.',
    OTHER_TAB_CLOSED: 'The other tab is closed. Reload the app to sync what you saved there, and to work offline.',
    RELOAD: 'Reload',
    DISMISS: 'Dismiss Banner',
  },
});
