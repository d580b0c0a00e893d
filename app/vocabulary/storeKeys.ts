// The session store is cleared at bootstrap and at sign-out. The local store isn't.

/** Session: "yes" after the bootstrap. Must match the text that the core writes. */
export const BOOTSTRAP_COMPLETE_FLAG = 'boostrapCompleteFlag';
/** Session: "true" after the offline cache has been filled. */
export const HAS_TRAVERSED = 'hasTraversed';
export const IS_LOGIN_IN_PROGRESS = 'isLoginInProgress';
/** Session: "TRUE" makes the next login screen ask for the host first, once. */
export const NAVIGATE_TO_HOST_PAGE = 'navigateToHostPage';
/** This and the next are in the local store, newest first. */
export const RECENT_SEARCHED_ITEMS = 'searched_items_list';
export const RECENT_SEARCHED_TEXT = 'searched_text_list';
/** Local: values that reports have shown, by the name of their series. Their order determines their colors. */
export const SERIES_VALUES = 'seriesValues';
/**
 * Local: "<object>=<key>" of the record to which the user was adding a file when they had to open the phone's settings.
 * The key of a new record is the text "undefined".
 */
export const REDIRECT_TO_ATTACHMENT = 'redirectToAttachment';
