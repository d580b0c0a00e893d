import { topic } from './translate.ts';

/** Texts of the banner about the connection and pending changes. */
export const say = topic({
  syncBanner: {
    CONNECTION: 'Back online',
    SYNC_INFO_PLURAL: '{0} to sync',
    OBJECTS_FAILED_TO_SYNC: '{0} changes did not sync',
    OBJECT_FAILED_TO_SYNC: '1 change did not sync',
    SYNC_QUEUE_PLURAL: '{0} changes waiting',
    SYNC_QUEUE_SINGULAR: '1 change waiting',
    SYNC_QUEUE_EMPTY: 'Offline',
    LAST_SYNC_INFO: 'Synced',
    CONNECTION_LOST: 'You are offline',
    OFFLINE_INFO: 'You can go on with what is on this phone. Your changes are sent when you are back online.',
    OFFLINE_OTHER_TAB:
      'Go on in the other tab of this browser. Only that one can keep changes until you are back online.',
    OFFLINE_READ_ONLY: 'You can make changes again when you are back online.',
    DISMISS: 'Dismiss Banner',
  },
});
