import { topic } from './translate.ts';

/**
 * Names of the buttons and marks on cards. The star and a task's check box are named after their state, not their
 * action.
 */
export const say = topic({
  accessibility: {
    BOT_ITEM_SELECTION: 'Choice',
    CARD_CALL: 'Call {0}',
    CARD_DOWNLOAD: 'Download',
    CARD_DRILL_DOWN: 'Drill Down',
    CARD_EMAIL: 'Write to {0}',
    CARD_MOBILE: 'Mobile {0}',
    CARD_NO_CONTACT: 'Not to be contacted',
    CARD_SHARE: 'Share',
    CARD_SYNC_FAILED: 'A change did not sync',
    CARD_SYNC_PENDING: 'Waiting to sync',
    check_this_task: 'Not completed',
    mark_complete: 'Completed',
    mark_favorite: 'A favourite',
    unmark_favorite: 'Not a favourite',
    /** Name and value of a gauge, such as a score. */
    PERCENT: '{0}: {1} percent',
  },
  actions: { actOnThis: 'Act on this', dontActOnThis: 'Dismiss' },
  home: { VIEW_ACCOUNT: 'View account' },
  labels: { action_menu: 'Actions', CARD_SELECTED: 'Selected', quoteProposal: 'Quote proposal' },
});
