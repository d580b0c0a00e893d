import { topic } from './translate.ts';

/** What the home page says. */
export const say = topic({
  home: {
    GREETING_MORNING: 'Morning, {0}',
    GREETING_AFTERNOON: 'Afternoon, {0}',
    GREETING_EVENING: 'Evening, {0}',
    STARTING: 'Your day is on its way',
    BOOTSTRAP_ERROR_TITLE: 'The app could not start',
    BOOTSTRAP_ERROR: 'Your server gave no usable answer. What you saved is safe.',
    IN_USE: 'It is open in another tab of this browser. Close that one if trying again does not help.',
    PAGE_ERROR_TITLE: 'Your home page did not load',
    PAGE_ERROR: 'The menu still leads to your records. What you saved is safe.',
    EMPTY_TITLE: 'Nothing here yet',
    EMPTY: 'Your company has no cards for you. The menu leads to all that you may open.',
    NOTHING_NOW: 'Your cards have nothing for you right now.',
    TRY_AGAIN: 'Try again',
    SIGN_IN_AGAIN: 'Back to sign-in',

    TROUBLE_failed: 'This card did not load',
    HELP_failed: 'The server gave no answer.',
    TROUBLE_notKept: 'Nothing on this phone',
    HELP_notKept: 'The card fills when you are back online.',
    DISMISS_FAILED: 'The recommendation could not be dismissed. Try again.',

    // Ways to lists, around the name of their records. A company may say more.
    ENTITY_VIEW_LIST_LABEL: '{0}',
    accounts: '{0}',
    callsToLog: '{0}',
    contacts: '{0}',
    opportunities: '{0}',
    partners: '{0}',
    tasks: '{0}',

    PERSONALIZE: 'Arrange your cards',
    PERSONALIZE_HELP: 'Drag a card by its handle. The eye hides it.',
    PERSONALIZE_DONE: 'Done',
    CARD_HIDE: 'Hide {0}',
    CARD_SHOW: 'Show {0}',
    CARD_HIDDEN: 'Hidden',
    CARD_MOVE: 'Move {0}',
    CARD_MOVE_FIRST: 'To the top',
    CARD_MOVE_UP: 'Up',
    CARD_MOVE_DOWN: 'Down',
    CARD_MOVED: '{0} is card {1} of {2}',
    ALL_HOMEPAGE_CARDS_HIDDEN_MSG: 'That would leave your home page empty. Show at least one more card.',
    RESET_CONFIRM_TITLE: 'Reset your home page?',
    RESET_CONFIRM_TEXT: 'All cards show again, in the order that your company set.',
  },
});
