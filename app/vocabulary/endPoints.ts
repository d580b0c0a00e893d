// Endpoints without a scheme are appended to "https://" and the host, unless a comment says otherwise.

declare global {
  interface ImportMetaEnv {
    /**
     * This and the next: host and access code (eight characters) of the service that finds addresses for the nearby
     * map.
     */
    readonly VITE_GEOCODER_HOST?: string;
    readonly VITE_GEOCODER_CODE?: string;
    /**
     * URL of a map style with streets. The content policy must allow this URL, and all others that the style refers to.
     */
    readonly VITE_MAP_STYLE?: string;
    /** URL of a web map that shows an address if the browser can't open a map app. */
    readonly VITE_MAP_SEARCH?: string;
    /** URL of the company's privacy policy. */
    readonly VITE_PRIVACY_POLICY?: string;
  }
}

const geocoderHost = import.meta.env.VITE_GEOCODER_HOST ?? 'geocoder.example';
const geocoderCode = import.meta.env.VITE_GEOCODER_CODE ?? '00000000';

export const END_POINT_USER_SETTINGS_DESCRIBE = 'userSettings/describe';
/** Parameter of a link that opens the login screen for this host. */
export const DEEPLINK_KEY_HOST = 'host';
/** Followed by "entity=", the object type, "&key=" and the key of the record. */
export const DEEPLINK_END_POINT = '/crmUI/dovezuruzu/redirect.html?redirectUrl=';
export const DEFAULT_HOST_PORT = '443';
/** This and the next three are appended to APPNAME. */
export const BASIC_AUTH = '.basicauth';
export const FED_AUTH = '.fedauth';
export const LOCAL_AUTH = '.localauth';
export const OAUTH2 = '.oauth2';
export const BASIC_AUTH_LOGIN_END_POINT = '/crmUI/restvklwauth';
export const FED_AUTH_LOGIN_END_POINT = '/hlvnRestApi/tokenrelay?format=html';
export const FED_AUTH_LOGIN_END_POINT_1 = '/crmUI/TierBadgeServlet';
export const FED_AUTH_LOGOUT_END_POINT = '/zum/server/logout';
/** This and the next two are appended to the URL of the OAuth topology. */
export const OAUTH_TOKEN_END_POINT = '/oauth2/v1/token';
export const OAUTH_AUTHORIZATION_END_POINT = '/oauth2/v1/authorize';
export const OAUTH_LOGOUT_END_POINT = '/oauth2/v1/userlogout';
export const OAUTH_SCOPE_END_POINT = '/vkmobile';
export const MOBILE_AUTH_CONFIG_END_POINT = '/crmRestApi/resources/latest/mobileAuthConfigurations';
/** Appended to the URL of the quoting integration. */
export const OAUTH_CPQ_SCOPE_END_POINT = '/api';
export const CPQ_CONFIG_END_POINT = '/crmRestApi/resources/latest/salesOrderCPQIntegrationConfigurations';
export const WEB_AUTH_LOGIN_END_POINT = '/crmRestApi/resources/latest/userSettings';
export const HOST_CONNECTION_CHECK_END_POINT = '/crmRestApi/resources/latest';
export const ADDRESS_GEOGRAPHY_END_POINT = '/crmRestApi/resources/latest/addressGeographies';
const geocoder = `https://${geocoderHost}/AppID${geocoderCode}/geocoder/resources`;
/** Complete URL, followed by the encoded search text. It contains the access code, so it must not be logged. */
export const PINDREL_SEARCH_END_POINT = `${geocoder}/gcsearch?limit=10&q=`;
/** Like PINDREL_SEARCH_END_POINT, but followed by an address from its results. */
export const PINDREL_GEOCODE_END_POINT = `${geocoder}/geocode?q=`;
/** Complete URL. Without it, maps only show the outlines of countries. */
export const MAP_STYLE_END_POINT = import.meta.env.VITE_MAP_STYLE ?? '';
/** Complete URL, followed by the encoded postal address. */
export const MAP_SEARCH_END_POINT = import.meta.env.VITE_MAP_SEARCH ?? 'https://www.openstreetmap.org/search?query=';
/** Complete URL. */
export const PRIVACY_POLICY_END_POINT = import.meta.env.VITE_PRIVACY_POLICY ?? 'https://www.corvane.example/privacy';
export const SUI_DEEPLINK_END_POINT = '/crmUI/faces/QuorlOverview?qvdGlobalItemNodeId=';
export const SUI_DEEPLINK_END_POINT_SR = '/hlvnUI/faces/deeplink?objType=';
