import { say as cardsTexts } from './cards.ts';
import { say as recordCardTexts } from './recordCard.ts';
import { say as screenHeaderTexts } from './screenHeader.ts';
import { extendTopics } from './translate.ts';

/** Texts at the top of a record's page, and of the card strips below. */
export const say = extendTopics([cardsTexts, recordCardTexts, screenHeaderTexts], {
  accessibility: { DATE_SELECTED: 'Records for {0}', OPEN_CARD: 'Open', SUMMARY_VIEW: '{0}' },
  // Labels by the code of the user's response to the invitation.
  appointment: {
    ACCEPT: 'Accepted',
    NO_ACTION: 'Respond',
    NO_RESPONSE: 'Respond',
    REJECT: 'Declined',
    TENTATIVELY_ACCEPT: 'Tentative',
  },
  attachment: {
    FETCH_FAILED: 'Couldn’t load the document. Try again.',
    NO_INTERNET: 'This document isn’t available offline. Try again when you’re back online.',
  },
  contact: { primaryAddress: 'Main address' },
  labels: {
    ADD: 'Add',
    HEADER_CALL: 'Call',
    MORE_BUTTONS: 'MORE',
    usePrimaryAddress: 'Use the account’s main address',
    viewAll: 'Show all',
  },
  summary: {
    ACTIVITY_STREAM: 'Activities',
    DOCUMENT_LOADING: 'Loading the document…',
    LIST_FAILED: 'Couldn’t load',
    LIST_OFFLINE: 'Not on this phone yet',
    LOADING: 'Loading',
    MISSING_MESSAGE: 'It may have been deleted, or you may not have access to it.',
    MISSING_TITLE: 'Couldn’t open this record',
    NO_LAYOUT_MESSAGE: 'Your company hasn’t set up a page for this type of record.',
    OFFLINE_MESSAGE: 'It will load when you’re back online.',
    OFFLINE_TITLE: 'This record isn’t on your phone yet',
    SHOW_LESS: 'Show less',
    SHOW_MORE: 'Show more',
    TRY_AGAIN: 'Try again',
    UNANSWERED: 'You haven’t responded yet',
  },
  tasks: { COMPLETED: 'Completed', MARK_AS_COMPLETE: 'Mark as complete', OVERDUE: 'This task is overdue' },
});
