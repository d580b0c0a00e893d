// Keys of what is kept for the next start.

/** JSON, or FETCH_OAUTH_PROPS_AGAIN. The client secret is not among them: it lies in the keychain. */
export const OAUTH_PROPS = 'oAuthProps';
export const IS_PIN_SETUP_DONE = 'isPinSetupDone';
/** Outlives a reset of the app, like EULA_ACCEPTED. */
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
/** Follows the key of a list's saved search, like the next. */
export const SELECTED_SAVED_SEARCH_SORT_ATTRIBUTE = '_attr';
export const SELECTED_SAVED_SEARCH_SORT_DIRECTION = '_dir';
/** JSON, like the next four: what the nearby map shows. */
export const aroundMeResources = 'aroundMeresources';
export const landingRadius = 'landingRadius';
export const landingRadiusMetric = 'landingRadiusMetric';
export const resource_savedSearchList_map = 'resource_savedSearchList_map';
export const resource_selectedSavedSearch_map = 'resource_selectedSavedSearch_map';
/** Address searches of the nearby map. */
export const recentSearches = 'recentSearches';
export const LIST_SELECTED_SAVED_SEARCH = 'list-selected-saved-search';
/** Follows the object and a hyphen. */
export const PICKER_SELECTED_SAVED_SEARCH = 'picker-selected-saved-search';
/** Follows the id of a picker's saved search, like the next. */
export const PICKER_SAVED_SEARCH_SORT_ATTRIBUTE = '_picker_attr';
export const PICKER_SAVED_SEARCH_SORT_DIRECTION = '_picker_dir';
/** "true" lets the assistant read aloud. */
export const PREFERENCE_BOT_READ_OUT = 'bot_read_out';
/** Only "false" turns reminders of appointments off. */
export const PREFERENCE_LOCAL_NOTIF_APPT = 'pre_local_notif_appt';
/** "true" once the licence agreement was accepted. */
export const EULA_ACCEPTED = 'eulaAccepted';
/** Follows the user's party id: logged e-mails whose conversation does not name yet what they are about. */
export const LOGGED_MESSAGES = 'logged_messages';
/** Follows the user's party id: calls that they have reported or dismissed. */
export const SETTLED_CALLS = 'settled_calls';
