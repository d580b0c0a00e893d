import { say as cardsTexts } from './cards.ts';
import { say as errorInfoTexts } from './errorInfo.ts';
import { say as reportsTexts } from './reports.ts';
import { say as savingTexts } from './saving.ts';
import { extendTopics } from './translate.ts';

/** Texts of record lists: filters and sorting, reasons for missing records, and ways to create one. */
export const say = extendTopics([cardsTexts, errorInfoTexts, reportsTexts, savingTexts], {
  list: {
    ADD_CARD_TITLE: 'Scan a business card',
    /** Only shown in the calendar. */
    DAYS_SEARCHED: 'Days searched: {0}. To see other days, clear the search and scroll.',
    ASCENDING: 'Ascending. Reverse order',
    BEST_MATCH: 'Best match',
    CHOOSE_PHOTO: 'Choose a photo',
    /** Order of tasks, deals, leads and appointments: open and coming ones are first. */
    CURRENT_FIRST: 'Current first',
    DESCENDING: 'Descending. Reverse order',
    /** Headings of groups of tasks. */
    DUE_TODAY: 'Due today',
    PAST_DUE: 'Overdue',
    DUE_LATER: 'Due later',
    DISMISS_NEEDS_CONNECTION: 'You can choose “No report needed” when you’re back online.',
    ADDED_MESSAGE: 'Go back to see everything that’s already added.',
    ADDED_TITLE: 'Already added',
    EMPTY_MESSAGE: 'New ones will appear here.',
    EMPTY_SAVED_SEARCH_MESSAGE: 'Nothing matches this saved search. Choose another one.',
    EMPTY_TITLE: 'No {0}',
    NOT_FOUND_IN_SAVED_SEARCH_MESSAGE: 'Check the spelling or choose another saved search.',
    NOT_FOUND_ON_CARD_MESSAGE: 'Only this list was searched. “Search everything” finds other records.',
    NOT_FOUND_IN_TERRITORY_MESSAGE: 'Nothing in your territory matches. Check the spelling or choose “All”.',
    END_SEARCH: 'Clear search for “{0}”',
    FAILED_MESSAGE: 'There’s a problem with the server or your connection. Your saved work is safe.',
    FAILED_TITLE: 'Couldn’t load the list',
    /** Announced to users of screen readers after a search. */
    FOUND: '{0} found',
    ONE_FOUND: '1 found',
    LOADING: 'Loading',
    /** In headings such as "Last contact: none". */
    NO_DATE: 'none',
    NO_RECENTS_MESSAGE: 'Type to search, or cancel to see the whole list.',
    NOT_FOUND_OFFLINE_MESSAGE:
      'You’re offline, so some records weren’t searched. “Search everything” finds all records on this phone.',
    NOT_STORED_MESSAGE: 'Only records on this phone were searched. There may be more on the server.',
    OFFLINE_MESSAGE: 'It will load when you’re back online.',
    OFFLINE_TITLE: 'This list isn’t on your phone yet',
    OPEN: 'Open {0}',
    REST_FAILED: 'Couldn’t load the rest of the list.',
    REST_OFFLINE: 'The rest of the list will load when you’re back online.',
    REST_UNSURE: 'You’re offline, so only records on this phone are listed.',
    SAVED_SEARCH: 'Saved search: {0}',
    SAVED_SEARCHES: 'Saved searches',
    SHOWN: 'List of {0}',
    SHOW_STORED: 'Show what’s on this phone',
    SLOW: 'This is taking longer than usual.',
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
    NOT_A_RESOURCE_MESSAGE: 'Only attendees can choose “No report needed”.',
  },
  labels: {
    recentsList: '{0} opened recently',
    SEARCH_IN_LIST: 'Search this list',
  },
  leads: { NEW_LEAD: 'New lead' },
});
