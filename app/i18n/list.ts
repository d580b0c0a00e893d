import { topic } from './translate.ts';

/** Texts of record lists: filters and sorting, reasons for missing records, and ways to create one. */
export const say = topic({
  list: {
    ADD_CARD_TITLE: 'Scan a business card',
    /** Only shown in the calendar. */
    DAYS_SEARCHED: 'Days that were searched: {0}. To reach others, end the search and scroll on.',
    ASCENDING: 'Ascending. Reverse the order',
    BEST_MATCH: 'Best match',
    CHOOSE_PHOTO: 'Choose a photo',
    DESCENDING: 'Descending. Reverse the order',
    /** Headings of groups of tasks. */
    DUE_TODAY: 'Due today',
    PAST_DUE: 'Past due',
    DUE_LATER: 'Due later',
    DISMISS_NEEDS_CONNECTION: 'This call can be dismissed when you are back online.',
    EMPTY_MESSAGE: 'New ones will show here.',
    EMPTY_SAVED_SEARCH_MESSAGE: 'Nothing matches this saved search. Pick another one above.',
    EMPTY_TITLE: 'No {0} here',
    NOT_FOUND_IN_SAVED_SEARCH_MESSAGE:
      'Only this saved search was searched. Check the spelling, or pick another saved search above.',
    END_SEARCH: 'End the search for “{0}”',
    FAILED_MESSAGE: 'The server gave no answer. What you saved is safe.',
    FAILED_TITLE: 'The list did not load',
    /** Announced to users of screen readers after a search. */
    FOUND: '{0} found',
    ONE_FOUND: '1 found',
    LOADING: 'Loading',
    NO_RECENTS_MESSAGE: 'Type to find one, or cancel to see the whole list.',
    NOT_FOUND_OFFLINE_MESSAGE:
      'Offline, this finds only what the list has shown before. The search at the bottom finds all that is on this phone.',
    NOT_STORED_MESSAGE: 'Offline, this finds only what is on this phone.',
    OFFLINE_MESSAGE: 'It loads as soon as you are back online.',
    OFFLINE_TITLE: 'This list is not on your phone yet',
    OPEN: 'Open {0}',
    REST_FAILED: 'The rest of the list did not load.',
    REST_OFFLINE: 'The rest of the list follows when you are back online.',
    SAVED_SEARCH: 'Saved search: {0}',
    SAVED_SEARCHES: 'Saved searches',
    SHOWN: 'List of {0}',
    SHOW_STORED: 'Show what is on this phone',
    SLOW: 'The server takes long to answer.',
    SORT: 'Sort',
    SORT_BY: 'Sort by',
    SORTED_BY: 'Sorted by {0}',
    STORED: '{0} on this phone',
    TAKE_PHOTO: 'Take a photo',
    TRY_AGAIN: 'Try again',
  },
  contact: {
    ADDRESS_BOOK: 'From the address book',
    BUSINESS_CARD: 'From a business card',
    NEW_CONTACT: 'New contact',
  },
  errorMessages: {
    NOT_A_RESOURCE_MESSAGE: 'Only colleagues who take part in an appointment can dismiss it.',
  },
  labels: {
    recentsList: '{0} opened lately',
    SEARCH_IN_LIST: 'Search in the list',
  },
  leads: { NEW_LEAD: 'New lead' },
});
