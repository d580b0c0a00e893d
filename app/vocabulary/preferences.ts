// Keys of preferences. Their values are kept when the app restarts.

/** JSON, or FETCH_OAUTH_PROPS_AGAIN. Doesn't contain the client secret, which is in the keychain. */
export const OAUTH_PROPS = 'oAuthProps';
export const IS_PIN_SETUP_DONE = 'isPinSetupDone';
/** Kept when the app is reset, like EULA_ACCEPTED. */
export const IS_LOCAL_AUTH_SETUP_DONE = 'isLocalAuthSetupDone';
export const IS_CHANGE_PIN_CALLED = 'isChangePinCalled';
/** JSON: { value: "Y" or "N", hasChanged }. */
export const PASSWORD_PROFILE_OPTION = 'passwordProfileOption';
export const OAUTH_PROFILE_OPTION = 'oAuthProfileOption';
export const OAUTH_FETCH_TRIED = 'oAuthFetchTried';
export const HAS_USER_LOGGED_IN_BEFORE = 'hasUserLoggedInBefore';
export const HAS_USER_LOGGED_OUT = 'hasUserLoggedOut';
export const LOGGED_IN_USER_NAME = 'loggedInUserName';
/** JSON: { hostUrl, hostSSO }. */
export const USER_ENVIRONMENT_DETAILS = 'userenv';
export const PURGE_SETTINGS = 'purgeSettings';
export const SELECTED_SAVED_SEARCH = 'selected-saved-search';
/** This and the next are appended to the key of a list's saved search. */
export const SELECTED_SAVED_SEARCH_SORT_ATTRIBUTE = '_attr';
export const SELECTED_SAVED_SEARCH_SORT_DIRECTION = '_dir';
/** This and the next four contain JSON: the settings of the nearby map. */
export const aroundMeResources = 'aroundMeresources';
export const landingRadius = 'landingRadius';
export const landingRadiusMetric = 'landingRadiusMetric';
export const resource_savedSearchList_map = 'resource_savedSearchList_map';
export const resource_selectedSavedSearch_map = 'resource_selectedSavedSearch_map';
/** Searches for addresses on the nearby map. */
export const recentSearches = 'recentSearches';
export const LIST_SELECTED_SAVED_SEARCH = 'list-selected-saved-search';
/** Appended to the object type and a hyphen. */
export const PICKER_SELECTED_SAVED_SEARCH = 'picker-selected-saved-search';
/** This and the next are appended to the ID of a picker's saved search. */
export const PICKER_SAVED_SEARCH_SORT_ATTRIBUTE = '_picker_attr';
export const PICKER_SAVED_SEARCH_SORT_DIRECTION = '_picker_dir';
/** "true" if the assistant reads its answers aloud. */
export const PREFERENCE_BOT_READ_OUT = 'bot_read_out';
/** Appointment reminders are on, unless this is "false". */
export const PREFERENCE_LOCAL_NOTIF_APPT = 'pre_local_notif_appt';
/** "true" if the user has accepted the license agreement. */
export const EULA_ACCEPTED = 'eulaAccepted';
/**
 * Followed by a hyphen and the user's party ID. Logged emails whose conversation doesn't refer to their records yet.
 */
export const LOGGED_MESSAGES = 'logged_messages';
/** Followed by a hyphen and the user's party ID. Calls that the user has reported or dismissed. */
export const SETTLED_CALLS = 'settled_calls';
/** Followed by a hyphen and the user's party ID. Call or message for which the user has left the app. */
export const INTERRUPTED_CONTACT = 'interrupted_contact';
