import { say as commonTexts } from './common.ts';
import { say as objectsTexts } from './objects.ts';
import { say as savingTexts } from './saving.ts';
import { extendTopics } from './translate.ts';

/** Texts of the screen with pending changes. */
export const say = extendTopics([commonTexts, objectsTexts, savingTexts], {
  labels: {
    pendingSync: 'Pending changes',
    retrySync: 'Try again',
    /** Shown if another user has changed the same values. */
    insistSync: 'Keep my changes',
    yieldSync: 'Keep the other user’s changes',
    /** Shown if another user has deleted an item that the user changed, such as an address. */
    syncOthers: 'Sync my other changes',
    retrySyncForAll: 'Try all again',
    cancelSync: 'Discard this change',
    cancelSyncForAll: 'Discard all changes',
    interaction: 'Call',
    wrapUp: 'Call notes',
    conversationMessage: 'Email',
  },
  pendingSync: {
    /** The placeholder is the type of the record, with a space before it. */
    CREATED: '{0} created',
    UPDATED: '{0} updated',
    DELETED: '{0} deleted',
    /** For a discarded change that the server may already have received. */
    UNDOING: 'Undoing your change',
    /** Placeholders: type of a child item, such as a file or a note, and its name. */
    ITEM: '{0}: {1}',
    /** Placeholders: label of a field, and name of its child item, such as a product. */
    FIELD_OF_ITEM: '{0} ({1})',
    AND_MORE: '{0} and {1} more',
    /** {0}: name of an action, such as "Convert to opportunity". Another user has changed the record since. */
    ACTION_ANYWAY: '{0} anyway',
    STARRED: 'Added to favorites',
    UNSTARRED: 'Removed from favorites',
    CANCEL_SYNC: 'Discard this change?',
    CANCEL_SYNC_ALL: 'Discard all changes?',
    CANCEL_SYNC_CONFIRMATION: 'This change to {0} will be undone.',
    /** For a change that the server may have received. */
    CANCEL_SENT_CHANGE_CONFIRMATION:
      'This change to {0} will be undone. Anything another user has changed since then stays as it is.',
    CANCEL_REFUSED_CONFIRMATION: 'The values you entered will be lost. Nothing changes on the server.',
    CANCEL_CREATED_CONFIRMATION: '{0} is only on this phone and will be deleted.',
    CANCEL_SENT_CONFIRMATION:
      '{0} will be deleted from this phone, and from the server unless another user has changed it.',
    /** For a new record that failed to sync. The user was asked to look for it in the CRM. */
    CANCEL_FAILED_CONFIRMATION:
      '{0} and your later changes to it will be removed from this phone. If it’s already on the server, it stays there.',
    CANCEL_CONFLICT: 'Keep the other user’s changes?',
    /** These sentences follow what another user has changed or deleted. */
    LOST_VALUES: 'The other user’s values will replace yours.',
    LOST_ITEMS: 'Your changes to it will be discarded.',
    /** {0}: labels of fields that only this user has changed, but whose values rely on the other user's. */
    LOST_FIELDS: 'Your changes to {0} will be discarded.',
    /** Placeholders: label of a field, the other user's value, and the user's own. */
    REPLACED: '{0}: {1} instead of {2}',
    REMAINING_CHANGES: 'Your other changes will still sync.',
    SYNC_OTHERS: 'Sync your other changes?',
    SYNC_OTHERS_YES: 'Sync',
    CANCEL_DELETION_CONFIRMATION: '{0} will be restored on this phone, unless the server has already deleted it.',
    /** For actions, which can't be undone on the server. */
    CANCEL_UNSURE_CONFIRMATION:
      'This change will be removed from this phone. If the server already has it, it stays there.',
    CANCEL_ALL_CONFIRMATION:
      'New records will be deleted, and your other changes undone. Anything another user has changed since then stays as it is.',
    /** Follows `CANCEL_ALL_CONFIRMATION` if the server may already have a failed change. */
    CANCEL_ALL_FAILED: 'If a failed change is already on the server, it stays there.',
    /** Follows a confirmation if the server may have received a deletion. */
    CANCEL_ALL_DELETED: 'Anything the server has already deleted can’t be restored.',
    CANCEL_DEPENDENCY: 'Discard this and related changes?',
    /** {0}: names of pending changes, each on a line of its own if there are several. */
    CANCEL_BATCH_SYNC_CONFIRMATION: 'This will be discarded, too: {0}',
    /** {0}: names of pending changes to records that refer to a discarded new one, like those above. */
    CANCEL_REFERENCE_CONFIRMATION: 'This will be saved without it: {0}',
    CONFIRM_YES: 'Discard',
    CONFIRM_CANCEL_YES_ALL: 'Discard all',
    CONFIRM_NO: 'Keep',
    /** Answers to `CANCEL_CONFLICT`. */
    CONFLICT_YES: 'Keep theirs',
    CONFLICT_NO: 'Cancel',
    /** Shown if a change has synced while its menu or the question about it was open. */
    ALREADY_SYNCED: 'Already synced',
    SOME_SYNCED: 'Some changes had already synced. The others were discarded.',
    /** Shown if the server takes long to answer, or can't be reached, when the user tries again. */
    STILL_WAITING: 'Your changes will sync as soon as the server responds.',
    SHOW_MORE: 'Show more',
    SHOW_LESS: 'Show less',
    ACTIONS: 'Actions for {0}',
    WAITING: 'Pending',
    FAILED: 'Couldn’t sync',
    /** Shown if the server gave no reason. */
    REFUSED: 'The server didn’t accept this change.',
    /** Both users' values of a field are listed below each other. */
    OWN_VALUE: 'You',
    OTHER_VALUE: 'Other user',
    NO_VALUE: 'Empty',
    /** Instead of the value, if a user has deleted the item. */
    DELETED_VALUE: 'Deleted',
    EMPTY_TITLE: 'No pending changes',
    EMPTY_MESSAGE: 'Changes appear here until they’re synced.',
  },
});
