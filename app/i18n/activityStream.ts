import { topic } from './translate.ts';

/** Texts about the past and future activities of a record. */
export const say = topic({
  labels: {
    activityStreamTitle: 'Activities',
    /** Placeholders: label of a field, and its new value. */
    activityStreamUpdate: '{0}: {1}',
    activtyStreamPending: 'To do',
    activityStreamPast: 'Past',
  },
  activityStream: {
    activityStreamFilterText: 'Search for',
    allFilterLabel: 'E-mails and calls',
    BCC: 'Bcc {0}',
    CC: 'Cc {0}',
    CLOSE: 'Close activities',
    /** The placeholder is a day, such as "tomorrow". */
    DUE: 'Due {0}',
    EDIT: 'Edit “{0}”',
    emailFilterHeader: 'E-mails',
    emailFilterLabel: 'E-mails',
    EMPTY_MESSAGE: 'Appointments, tasks, calls, e-mails and notes show up here.',
    EMPTY_TITLE: 'Nothing has happened yet',
    FAILED: 'These could not be loaded.',
    FILTERS: 'Show only',
    LOADING: 'Loading activities',
    OFFLINE_MESSAGE: 'They load as soon as you are back online.',
    OFFLINE_SEARCH_MESSAGE: 'What matches shows up as soon as you are back online.',
    OFFLINE_SEARCH_TITLE: 'Searching activities needs a connection',
    OFFLINE_TITLE: 'Activities need a connection',
    phoneFilterHeader: 'Calls',
    phoneFilterLabel: 'Calls',
    REMOVE_FILTER: 'Remove {0}',
    SEARCH: 'Search activities',
    SHOW_MESSAGES: 'Read “{0}”',
    /** The placeholder is a day and a time, such as "today 9:30". */
    STARTS: 'Starts {0}',
    THREAD_FAILED: 'The other messages could not be loaded.',
    TO: 'To {0}',
    TRY_AGAIN: 'Try again',
  },
});
