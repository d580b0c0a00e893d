import { topic } from './translate.ts';

/** Texts at the top of a record's page, and of the card strips below. */
export const say = topic({
  accessibility: { DATE_SELECTED: 'Records of {0}', OPEN_CARD: 'Open', SUMMARY_VIEW: '{0}' },
  // Labels by the code of the user's response to the invitation.
  appointment: {
    ACCEPT: 'Accepted',
    NO_ACTION: 'Respond',
    NO_RESPONSE: 'Respond',
    REJECT: 'Declined',
    TENTATIVELY_ACCEPT: 'Tentative',
  },
  attachment: {
    FETCH_FAILED: 'The document could not be loaded. Try again.',
    NO_INTERNET: 'You are offline. Try again when you are back online.',
  },
  contact: { primaryAddress: 'Primary address' },
  labels: {
    ADD: 'Add',
    HEADER_CALL: 'Call',
    MORE_BUTTONS: 'MORE',
    usePrimaryAddress: 'Use the account’s primary address',
    viewAll: 'Show all',
  },
  summary: {
    ACTIVITY_STREAM: 'Activities',
    DOCUMENT_LOADING: 'The document is loading',
    LIST_FAILED: 'Did not load',
    LIST_OFFLINE: 'Not on this phone',
    LOADING: 'Loading',
    MISSING_MESSAGE: 'It may have been deleted, or you may not have access to it.',
    MISSING_TITLE: 'This record can’t be shown',
    NO_LAYOUT_MESSAGE: 'Your company has set up no page for records of this kind.',
    OFFLINE_MESSAGE: 'It loads as soon as you are back online.',
    OFFLINE_TITLE: 'This record is not on your phone yet',
    SHOW_LESS: 'Show less',
    SHOW_MORE: 'Show more',
    TRY_AGAIN: 'Try again',
  },
  tasks: { COMPLETED: 'Completed', MARK_AS_COMPLETE: 'Mark as complete', OVERDUE: 'This task is overdue' },
});
