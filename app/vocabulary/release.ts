/** Name with which the app signs in. It's followed by the type of sign-in, such as BASIC_AUTH. */
export const APPNAME = 'com.vureruridiz.internal.qhs.vkmobile';
/** Identifies the app in the server's mobile authentication configurations. */
export const APPID_FOR_OAUTH = 'vkm';
export const BUILD_LEVELS = { PRODUCTION: 0, RELEASE: 1, DEBUG: 2 } as const;
export const CURRENT_BUILD_LEVEL = BUILD_LEVELS.PRODUCTION;
export const BUILD_NAME = '23.07.07_RC_Store_Signed';
export const CLIENT_VERSION = '23.07.07';
/** Server versions that this release supports. */
export const VC_EXPRESSION = '(23.04|23.07|23.10)[.][0-9]{2}$';
