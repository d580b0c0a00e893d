import { topic } from './translate.ts';

/** Texts of the calendar, and of the messages that it sends to people who are waiting for the user. */
export const say = topic({
  calendar: {
    ACCEPTED_TENTATIVELY: 'Accepted tentatively',
    ADD_FAVORITE: 'Add to favourites',
    ALL_DAY: 'All day',
    CHOOSE_DAY: '{0}. Choose another day',
    DECLINED: 'Declined',
    EARLIER: 'Show earlier days',
    EARLIER_FAILED: 'Earlier days did not load. Try again',
    EMPTY_DAY: 'No appointments',
    HAS_APPOINTMENTS: 'Has appointments',
    LATER: 'Show later days',
    LATER_FAILED: 'Later days did not load. Try again',
    NONE_STORED: 'None on this phone. There may be others.',
    NOT_ANSWERED: 'Not answered yet',
    ONLY_STORED: 'Only what is on this phone',
    REMOVE_FAVORITE: 'Remove from favourites',
    SERIES_GONE: 'This series was deleted already.',
    UNTIL: 'until',
  },
  notifyPicker: {
    COUNT: '{0} of {1} selected',
    Email: 'E-mail',
    Mobile: 'Text message',
    NOTIFY: 'Notify',
    RUNNING_LATE: 'Running late: {0}',
    RUNNING_LATE_TEXT_BODY: 'I am running late for “{0}”. Sorry, I will be there as soon as I can. {1}',
    SORRY_RUNNING_LATE: 'Sorry, I am running late. I will be there as soon as I can.',
    TITLE: 'Running late',
  },
});
