import { say as formattingTexts } from './formatting.ts';
import { say as screenHeaderTexts } from './screenHeader.ts';
import { extendTopics } from './translate.ts';

/** Texts about the past and future activities of a record. */
export const say = extendTopics([formattingTexts, screenHeaderTexts], {
  labels: {
    activityStreamTitle: 'Activities',
    /** Placeholders: label of a field, and its new value. */
    activityStreamUpdate: '{0}: {1}',
    activtyStreamPending: 'To do',
    activityStreamPast: 'Past',
  },
  activityStream: {
    activityStreamFilterText: 'Search for',
    allFilterLabel: 'Emails and calls',
    BCC: 'Bcc {0}',
    CC: 'Cc {0}',
    CLOSE: 'Close activities',
    /** The placeholder is a day, such as "tomorrow". */
    DUE: 'Due {0}',
    EDIT: 'Edit “{0}”',
    emailFilterHeader: 'Emails',
    emailFilterLabel: 'Emails',
    EMPTY_MESSAGE: 'Appointments, tasks, calls, emails and notes appear here.',
    EMPTY_TITLE: 'No activities yet',
    FAILED: 'Couldn’t load these activities.',
    FILTERS: 'Show only',
    LOADING: 'Loading activities',
    NO_DUE_DATE: 'No due date',
    OFFLINE_MESSAGE: 'They’ll load when you’re back online.',
    OFFLINE_SEARCH_MESSAGE: 'Results will appear when you’re back online.',
    OFFLINE_SEARCH_TITLE: 'You can’t search activities offline',
    OFFLINE_TITLE: 'Activities aren’t available offline',
    PENDING: 'Your latest changes will appear here when they’ve synced.',
    phoneFilterHeader: 'Calls',
    phoneFilterLabel: 'Calls',
    REMOVE_FILTER: 'Remove filter: {0}',
    SEARCH: 'Search activities',
    SHOW_MESSAGES: 'Read “{0}”',
    /** The placeholder is a day and a time, such as "today 9:30". */
    STARTS: 'Starts {0}',
    THREAD_FAILED: 'Couldn’t load the other messages.',
    TO: 'To {0}',
    TRY_AGAIN: 'Try again',
  },
});
