import type { IdentityHeaders } from 'platform';
import { connection, log, security, services, util } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { formatUrl } from './authenticationManager.ts';
import { errorCodeOf } from './signInError.ts';

/** Settings that the app needs to sign in with OAuth2. */
export interface OAuthProperties {
  readonly tokenEndpoint: string;
  readonly authorizationEndpoint: string;
  readonly logoutURL: string;
  readonly clientId: string;
  readonly clientSecret: string;
  readonly scope: readonly string[];
}

interface OAuthClient {
  readonly clientId: string;
  readonly clientSecret: string;
  /** Base URL of the sign-in services. */
  readonly topologyUrl: string;
  /** Scope of the quoting service, if there is one. */
  readonly quoteScope?: string | undefined;
}

const secretKey = 'oAuthClientSecret';
const secretService = Constants.APPNAME + Constants.OAUTH2;

export function buildOAuthProperties(
  host: string,
  { clientId, clientSecret, topologyUrl, quoteScope }: OAuthClient,
): OAuthProperties {
  return {
    tokenEndpoint: topologyUrl + Constants.OAUTH_TOKEN_END_POINT,
    authorizationEndpoint: topologyUrl + Constants.OAUTH_AUTHORIZATION_END_POINT,
    logoutURL: topologyUrl + Constants.OAUTH_LOGOUT_END_POINT,
    clientId,
    clientSecret,
    scope: [formatUrl(host, Constants.OAUTH_SCOPE_END_POINT), 'offline_access', ...(quoteScope ? [quoteScope] : [])],
  };
}

/** Whether tokens for this client are meant for the host, and may be sent to it. */
export function isClientOf(host: string, { scope }: OAuthProperties): boolean {
  return scope.includes(formatUrl(host, Constants.OAUTH_SCOPE_END_POINT));
}

/** Stores the secret in the keychain, and the rest in the preferences. */
export async function storeOAuthProperties({ clientSecret, ...properties }: OAuthProperties): Promise<void> {
  await security.KeychainManager.getInstance().setKey(secretKey, secretService, clientSecret);
  const preferences = services.UserPreferencesProvider.getInstance();
  await preferences.setPreference(Constants.OAUTH_PROPS, JSON.stringify(properties));
}

/** Reads the properties from their text in the preferences. Undefined if they have to be fetched again. */
export async function readOAuthProperties(text: unknown): Promise<OAuthProperties | undefined> {
  if (typeof text !== 'string' || !text || text === Constants.FETCH_OAUTH_PROPS_AGAIN) return undefined;
  try {
    const clientSecret = await security.KeychainManager.getInstance().getKey(secretKey, secretService);
    return clientSecret === undefined ? undefined : { ...JSON.parse(text), clientSecret };
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read the OAuth properties: ', errorCodeOf(error));
    return undefined;
  }
}

interface AuthConfiguration {
  readonly APPId?: string;
  readonly ClientId: string;
  readonly ClientSecret: string;
  readonly TopologyURL: string;
}

interface QuoteConfiguration {
  readonly ActiveFlag?: boolean;
  readonly EndPointUrl?: string;
}

async function fetchItems<Item>(url: string, headers: IdentityHeaders): Promise<readonly Item[]> {
  const answer = await connection.RequestHandler.nativeFetch(url, { headers });
  if (!answer.ok) throw new Error(`The server answered ${answer.status}`);
  // The parser's error may quote the answer, which contains secrets that must not be logged.
  const content = await answer.json().catch(() => {
    throw new Error('The answer is not valid JSON');
  });
  return (content as { readonly items?: readonly Item[] }).items ?? [];
}

async function fetchQuoteScope(host: string, headers: IdentityHeaders): Promise<string | undefined> {
  if (!(await util.Utility.isCpqSettingsActive())) return undefined;
  try {
    const url = formatUrl(host, Constants.CPQ_CONFIG_END_POINT);
    const { EndPointUrl: path } =
      (await fetchItems<QuoteConfiguration>(url, headers)).find(({ ActiveFlag }) => ActiveFlag) ?? {};
    return path && formatUrl(host, path + Constants.OAUTH_CPQ_SCOPE_END_POINT);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('loginService: fetchOAuthProps -> While fetching CPQ scope', error);
    return undefined;
  }
}

export const noOAuthProperties = 'Could not find any oAuthProps';

/** Asks the server how its users sign in with OAuth. Rejects with a string, not with an error. */
export async function fetchOAuthProperties(host: string, signInHeaders: IdentityHeaders): Promise<OAuthProperties> {
  if (!host) throw 'Invalid host';
  const headers = { ...signInHeaders, channel: 'mobile' };
  try {
    const items = await fetchItems<AuthConfiguration>(formatUrl(host, Constants.MOBILE_AUTH_CONFIG_END_POINT), headers);
    const client = items.find(({ APPId }) => APPId === Constants.APPID_FOR_OAUTH);
    if (!client) throw noOAuthProperties;
    const properties = buildOAuthProperties(host, {
      clientId: client.ClientId,
      clientSecret: client.ClientSecret,
      topologyUrl: client.TopologyURL,
      quoteScope: await fetchQuoteScope(host, headers),
    });
    await storeOAuthProperties(properties);
    return properties;
  } catch (error) {
    if (error === noOAuthProperties) throw error;
    log.VKCoreLogger.getLogger().error('loginService: fetchOAuthProps', error);
    throw 'Could not fetch oAuthProps';
  }
}
