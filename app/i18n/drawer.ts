import { say as objectsTexts } from './objects.ts';
import { say as screenHeaderTexts } from './screenHeader.ts';
import { extendTopics } from './translate.ts';

/** Texts of the dock, the menu and the global search. */
export const say = extendTopics([objectsTexts, screenHeaderTexts], {
  accessibility: {
    /** Announced when the search opens. */
    GLOBAL_SEARCH: 'Search everything',
  },
  askCorvane: {
    DOCK: 'Main',
    MENU: 'Menu',
    CLOSE_MENU: 'Navigation Pane Close',
    SEARCH: 'Search everything',
    CLOSE_SEARCH: 'close',
    ASSISTANT: 'Assistant',
    PRIMING: 'Preparing offline data',
    RECENT_SEARCH_LABEL: 'Recently opened',
    SHOW_RESULTS_LABEL: 'Show',
    SHOW_ALL: 'Show all',
    RESULT_COUNT_LABEL: '{0} results',
    ONE_RESULT_LABEL: '1 result',
    SO_FAR: '{0} so far',
    SLOW: 'This is taking longer than usual. Nothing on this phone matches.',
    SLOW_LOCAL_RESULTS: 'This is taking longer than usual. These results are from this phone.',
    OFFLINE_RESULTS: 'You’re offline. Only this phone was searched.',
    NOTES_NOT_SEARCHED: 'Notes and descriptions aren’t searched.',
    LOCAL_RESULTS: 'Couldn’t search the server. These results are from this phone.',
  },
  pendingSync: {
    LABEL: '{0} pending changes',
    LABEL_SINGULAR: '1 pending change',
  },
});
