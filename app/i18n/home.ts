/*
 * Texts of the home page: the greeting, problems at startup, states of single cards, links to
 * lists, and the mode for arranging cards. They build on the texts for reports and screen headers.
 * The texts inside the cards come from `homeCards.ts`, which adds its own keys to the same `home`
 * topic.
 */
import { say as reportsTexts } from './reports.ts';
import { say as screenHeaderTexts } from './screenHeader.ts';
import { extendTopics } from './translate.ts';

/**
 * Keys are looked up as topic and name, such as `home.EMPTY`. `homeCards.ts` and `layouts.ts` also
 * fill the topic `home`, so a new key here must not reuse one of theirs for another text.
 * `TROUBLE_` and `HELP_` keys come in pairs with the same ending: a title, and its explanation.
 * Placeholders go by number, not by position, so a translation can reorder them: `CARD_MOVED` with
 * "Tasks", 2 and 5 gives "Tasks is card 2 of 5".
 */
export const say = extendTopics([reportsTexts, screenHeaderTexts], {
  home: {
    GREETING_MORNING: 'Morning, {0}',
    GREETING_AFTERNOON: 'Afternoon, {0}',
    GREETING_EVENING: 'Evening, {0}',
    STARTING: 'Getting your day ready…',
    BOOTSTRAP_ERROR_TITLE: 'Couldn’t start the app',
    BOOTSTRAP_ERROR: 'There’s a problem with the server or your connection. Your saved work is safe.',
    IN_USE: 'The app is open in another tab of this browser. Close that tab, then try again.',
    PAGE_ERROR_TITLE: 'Couldn’t load your home page',
    PAGE_ERROR: 'You can still open your records from the menu. Your saved work is safe.',
    EMPTY_TITLE: 'Nothing here yet',
    EMPTY: 'Your company hasn’t set up any cards for you. Use the menu to open your records.',
    NOTHING_NOW: 'There’s nothing to show right now.',
    TRY_AGAIN: 'Try again',
    SIGN_IN_AGAIN: 'Back to sign-in',

    TROUBLE_failed: 'Couldn’t load this card',
    HELP_failed: 'There’s a problem with the server or your connection.',
    TROUBLE_notKept: 'Not on this phone yet',
    HELP_notKept: 'The card will load when you’re back online.',
    DISMISS_FAILED: 'Couldn’t dismiss the recommendation. Try again.',

    // Links to lists. The placeholder is the plural name of the records, and companies can add words to it.
    ENTITY_VIEW_LIST_LABEL: '{0}',
    accounts: '{0}',
    callsToLog: '{0}',
    contacts: '{0}',
    opportunities: '{0}',
    partners: '{0}',
    tasks: '{0}',

    PERSONALIZE: 'Arrange your cards',
    PERSONALIZE_HELP: 'Drag a card by its handle to move it. Use the eye to hide it.',
    PERSONALIZE_DONE: 'Done',
    CARD_HIDE: 'Hide {0}',
    CARD_SHOW: 'Show {0}',
    CARD_HIDDEN: 'Hidden',
    CARD_MOVE: 'Move {0}',
    CARD_MOVE_FIRST: 'Move to top',
    CARD_MOVE_UP: 'Move up',
    CARD_MOVE_DOWN: 'Move down',
    CARD_MOVED: '{0} is card {1} of {2}',
    ALL_HOMEPAGE_CARDS_HIDDEN_MSG: 'Your home page would be empty. Show at least one card.',
    RESET_CONFIRM_TITLE: 'Reset your home page?',
    RESET_CONFIRM_TEXT: 'All cards will be shown in the order your company chose.',
  },
});
