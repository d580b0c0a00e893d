// Times are in milliseconds, unless a comment says otherwise.

export const COLLAPSED_HEADER_HEIGHT = 60;
export const MIN_URL_LENGTH = 6;
/** Maximum number of attempts to enter a password or a PIN. */
export const MAX_LOGIN_ATTEMPTS = 3;
export const RECENT_SEARCHES_LIMIT = 20;
/** Number of search texts to remember. */
export const RECENT_SEARCH_TEXT_LIMIT = 5;
/** In bytes. */
export const ATTACHMENT_SIZE_LIMIT = 3_000_000;
/** Delay after the last keystroke in a field. The next two are for the global search and for the search of a screen. */
export const USER_INPUT_TIMEOUT_INTERVAL = 350;
export const USER_INPUT_TIMEOUT_INTERVALx2 = 700;
export const USER_INPUT_TIMEOUT_INTERVALx3 = 1000;
export const NAVIGATION_TRANSITION_TIME = 450;
/** Minimum time between two updates of a value on a card. */
export const OBSERVABLE_RATE_LIMIT = 125;
export const SCROLL_TIMEOUT_INTERVAL = 100;
/** This and the next: minutes before an appointment at which a reminder is shown. */
export const LOCAL_NOTIFICATION_REMINDER_ONE_TIME = 15;
export const LOCAL_NOTIFICATION_REMINDER_TWO_TIME = 0;
/** Number of child items in a strip whose pictures are loaded. */
export const CHILD_ITEMS_TO_DISPLAY_IN_SUMMARY = 3;
export const BANNER_TIMER = 10_000;
/** This and the next two are in days. */
export const APPT_FETCH_PERIOD = 30;
/** This and the next: how long before and after a date the calendar loads appointments. */
export const APPT_BEFORE_FETCH_PERIOD = 15;
export const APPT_AFTER_FETCH_PERIOD = 30;
export const LOCATION_API_TIMEOUT = 15_000;
export const LOCATION_API_AGE = 20_000;
/** Default radius of the nearby map. */
export const DEFAULT_LANDING_RADIUS = 25;
/** The unit of the radius is miles. */
export const DEFAULT_LANDING_RADIUS_METRIC = 'mi';
