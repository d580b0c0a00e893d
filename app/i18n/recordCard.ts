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
    CARD_EMAIL: 'Email {0}',
    CARD_MOBILE: 'Call {0} (mobile)',
    CARD_NO_CONTACT: 'Do not contact',
    CARD_SHARE: 'Share',
    CARD_SYNC_FAILED: 'A change didn’t sync',
    CARD_SYNC_PENDING: 'Pending changes',
    check_this_task: 'Not completed',
    mark_complete: 'Completed',
    mark_favorite: 'Favorite',
    unmark_favorite: 'Not a favorite',
    /** Name and value of a gauge, such as a score. */
    PERCENT: '{0}: {1} percent',
  },
  actions: { actOnThis: 'Act on this', dontActOnThis: 'Dismiss' },
  home: { VIEW_ACCOUNT: 'View account' },
  labels: { action_menu: 'Actions', CARD_SELECTED: 'Selected', quoteProposal: 'Proposal' },
});
