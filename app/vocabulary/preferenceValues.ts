// Values that are stored in preferences, or that are part of a translation key.

export const TRUE_KEY = 'TRUE';
export const FALSE_KEY = 'FALSE';
export const PIN_SETUP_COMPLETED = 'TRUE';
export const LOCAL_AUTH_SETUP_COMPLETED = 'TRUE';
export const CHANGE_PIN = 'TRUE';
export const FETCH_OAUTH_PROPS_AGAIN = 'fetchOAuthPropsAgain';
export const PROFILE_OPTION_YES = 'Y';
export const PROFILE_OPTION_NO = 'N';
/** Part of a key such as "settings.COULD_NOT_ENABLE_FACE_ID". */
export const ENABLE = 'ENABLE';
export const DISABLE = 'DISABLE';
