import { say as commonTexts } from './common.ts';
import { say as listTexts } from './list.ts';
import { say as recordCardTexts } from './recordCard.ts';
import { extendTopics } from './translate.ts';

/** Texts of the calendar, and of the messages that it sends to people who are waiting for the user. */
export const say = extendTopics([commonTexts, listTexts, recordCardTexts], {
  calendar: {
    ACCEPTED_TENTATIVELY: 'Tentative',
    ADD_FAVORITE: 'Add to favorites',
    ALL_DAY: 'All day',
    CANCELED: 'Canceled',
    COMPLETED: 'Completed',
    CHOOSE_DAY: '{0}. Choose another day',
    DECLINED: 'Declined',
    EARLIER: 'Show earlier days',
    EARLIER_FAILED: 'Couldn’t load earlier days. Try again.',
    EMPTY_DAY: 'No appointments',
    HAS_APPOINTMENTS: 'Has appointments',
    LATER: 'Show later days',
    LATER_FAILED: 'Couldn’t load later days. Try again.',
    NONE_STORED: 'No appointments on this phone. There may be some on the server.',
    NOT_ANSWERED: 'Not answered yet',
    ONLY_STORED: 'There may be more on the server.',
    REMOVE_FAVORITE: 'Remove from favorites',
    SERIES_GONE: 'This series has already been deleted.',
    UNTIL: 'Until',
  },
  notifyPicker: {
    COUNT: '{0} of {1} selected',
    Email: 'Email',
    Mobile: 'Text message',
    NOTIFY: 'Notify',
    NO_EMAIL: 'Can’t be emailed: {0}',
    NO_TEXT: 'Can’t be texted: {0}',
    RUNNING_LATE: 'Running late: {0}',
    RUNNING_LATE_TEXT_BODY: 'I’m running late for “{0}”. Sorry, I’ll be there as soon as I can. {1}',
    SORRY_RUNNING_LATE: 'Sorry, I’m running late. I’ll be there as soon as I can.',
    TITLE: 'Running late',
  },
});
