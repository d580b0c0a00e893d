// Without a scheme of their own they follow "https://" and the host.

declare global {
  interface ImportMetaEnv {
    /** The service that finds addresses for the nearby map, and the eight characters that give access to it. */
    readonly VITE_GEOCODER_HOST?: string;
    readonly VITE_GEOCODER_CODE?: string;
    /** The address of a map style with streets. The content policy has to allow it, and what it names. */
    readonly VITE_MAP_STYLE?: string;
    /** The web map that shows an address where a browser has no map app to hand it to. */
    readonly VITE_MAP_SEARCH?: string;
    /** The page that tells what the company does with personal data. */
    readonly VITE_PRIVACY_POLICY?: string;
  }
}

const geocoderHost = import.meta.env.VITE_GEOCODER_HOST ?? 'geocoder.example';
const geocoderCode = import.meta.env.VITE_GEOCODER_CODE ?? '00000000';

export const END_POINT_USER_SETTINGS_DESCRIBE = 'userSettings/describe';
/** Parameter of a link that leads to the login screen for this host. */
export const DEEPLINK_KEY_HOST = 'host';
/** Goes on with "entity=", the object, "&key=" and the key of the record. */
export const DEEPLINK_END_POINT = '/crmUI/dovezuruzu/redirect.html?redirectUrl=';
export const DEFAULT_HOST_PORT = '443';
/** This and the next three follow APPNAME. */
export const BASIC_AUTH = '.basicauth';
export const FED_AUTH = '.fedauth';
export const LOCAL_AUTH = '.localauth';
export const OAUTH2 = '.oauth2';
export const BASIC_AUTH_LOGIN_END_POINT = '/crmUI/restvklwauth';
export const FED_AUTH_LOGIN_END_POINT = '/hlvnRestApi/tokenrelay?format=html';
export const FED_AUTH_LOGIN_END_POINT_1 = '/crmUI/TierBadgeServlet';
export const FED_AUTH_LOGOUT_END_POINT = '/zum/server/logout';
/** This and the next two follow the address of the OAuth topology. */
export const OAUTH_TOKEN_END_POINT = '/oauth2/v1/token';
export const OAUTH_AUTHORIZATION_END_POINT = '/oauth2/v1/authorize';
export const OAUTH_LOGOUT_END_POINT = '/oauth2/v1/userlogout';
export const OAUTH_SCOPE_END_POINT = '/vkmobile';
export const MOBILE_AUTH_CONFIG_END_POINT = '/crmRestApi/resources/latest/mobileAuthConfigurations';
/** Follows the address of the quoting integration. */
export const OAUTH_CPQ_SCOPE_END_POINT = '/api';
export const CPQ_CONFIG_END_POINT = '/crmRestApi/resources/latest/salesOrderCPQIntegrationConfigurations';
export const WEB_AUTH_LOGIN_END_POINT = '/crmRestApi/resources/latest/userSettings';
export const HOST_CONNECTION_CHECK_END_POINT = '/crmRestApi/resources/latest';
export const ADDRESS_GEOGRAPHY_END_POINT = '/crmRestApi/resources/latest/addressGeographies';
const geocoder = `https://${geocoderHost}/AppID${geocoderCode}/geocoder/resources`;
/** A whole address, which the encoded search text follows. It holds the code that gives access, so it is no text for logs. */
export const PINDREL_SEARCH_END_POINT = `${geocoder}/gcsearch?limit=10&q=`;
/** As the one above. An address that was found follows it. */
export const PINDREL_GEOCODE_END_POINT = `${geocoder}/geocode?q=`;
/** A whole address. Without one, maps show the outlines of countries alone. */
export const MAP_STYLE_END_POINT = import.meta.env.VITE_MAP_STYLE ?? '';
/** A whole address, which the encoded postal address follows. */
export const MAP_SEARCH_END_POINT = import.meta.env.VITE_MAP_SEARCH ?? 'https://www.openstreetmap.org/search?query=';
/** A whole address. */
export const PRIVACY_POLICY_END_POINT = import.meta.env.VITE_PRIVACY_POLICY ?? 'https://www.corvane.example/privacy';
export const SUI_DEEPLINK_END_POINT = '/crmUI/faces/QuorlOverview?qvdGlobalItemNodeId=';
export const SUI_DEEPLINK_END_POINT_SR = '/hlvnUI/faces/deeplink?objType=';
