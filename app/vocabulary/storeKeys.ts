// The session store is emptied at bootstrap and at logout; the local store stays.

/** Session: "yes" once the bootstrap is done. The core writes this very text. */
export const BOOTSTRAP_COMPLETE_FLAG = 'boostrapCompleteFlag';
/** Session: "true" once the offline cache was filled. */
export const HAS_TRAVERSED = 'hasTraversed';
export const IS_LOGIN_IN_PROGRESS = 'isLoginInProgress';
/** Session: "TRUE" opens the next login screen on its host page, once. */
export const NAVIGATE_TO_HOST_PAGE = 'navigateToHostPage';
/** Local, like the next: newest first. */
export const RECENT_SEARCHED_ITEMS = 'searched_items_list';
export const RECENT_SEARCHED_TEXT = 'searched_text_list';
/**
 * Local: "<object>=<key>" of the record that the user was adding a file to when they had to leave for the phone's settings.
 * The key of a new record is the text "undefined".
 */
export const REDIRECT_TO_ATTACHMENT = 'redirectToAttachment';
