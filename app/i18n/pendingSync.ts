import { topic } from './translate.ts';

/** Texts of the screen with pending changes. The name of the screen is among the menu's texts. */
export const say = topic({
  labels: {
    pendingSync: 'Waiting changes',
    retrySync: 'Try again',
    /** Shown if another user has changed the same values. */
    insistSync: 'Save mine all the same',
    retrySyncForAll: 'Try all again',
    cancelSync: 'Discard this change',
    cancelSyncForAll: 'Discard all changes',
    interaction: 'Interaction',
    wrapUp: 'Call report',
    conversationMessage: 'E-mail',
  },
  pendingSync: {
    /** The placeholder is the type of the record, preceded by a space. */
    CREATED: '{0} created',
    UPDATED: '{0} updated',
    DELETED: '{0} deleted',
    /** Placeholders: type of a child item, such as a file or a note, and its name. */
    ITEM: '{0}: {1}',
    AND_MORE: '{0} and {1} more',
    STARRED: 'Marked as a favourite',
    UNSTARRED: 'No favourite any more',
    CANCEL_SYNC: 'Discard this change?',
    CANCEL_SYNC_ALL: 'Discard all changes?',
    CANCEL_SYNC_CONFIRMATION: 'Your server never gets it. {0} stays as it is there.',
    CANCEL_CREATED_CONFIRMATION: '{0} is on this phone alone, and will be gone.',
    CANCEL_SENT_CONFIRMATION: '{0} goes from this phone. If your server has it already, it stays there.',
    CANCEL_ALL_CONFIRMATION:
      'Your server never gets them. What you created is gone, and all else stays as it is there.',
    CANCEL_DEPENDENCY: 'Discard this and what belongs to it?',
    CANCEL_BATCH_SYNC_CONFIRMATION: 'Other waiting changes need this new record. They are discarded with it.',
    CONFIRM_YES: 'Discard',
    CONFIRM_CANCEL_YES_ALL: 'Discard all',
    CONFIRM_NO: 'Keep it',
    SHOW_MORE: 'Show more',
    SHOW_LESS: 'Show less',
    ACTIONS: 'Actions for {0}',
    WAITING: 'Waits for the server',
    FAILED: 'Refused by the server',
    EMPTY_TITLE: 'No pending changes',
    EMPTY_MESSAGE: 'Changes appear here until they’re synced.',
  },
});
