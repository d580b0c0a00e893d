import { managedApp } from '../../../auth/managedApp.ts';
import { buildOAuthProperties, type OAuthProperties } from '../../../auth/oAuthProperties.ts';
import { handleScanException, scan } from '../../../device/deviceUtils.ts';
import { Constants, VKErrors } from '../../../vocabulary/index.ts';

// Who can tell a phone where to sign in, so that nobody has to type it.

/** Where and how a company wants its people to sign in. */
interface ManagedSignIn {
  readonly host: string;
  /** Undefined, or another text than the known ones, leaves the choice to the user. */
  readonly type?: string;
  readonly properties?: OAuthProperties;
}

/** Undefined when the company leaves it to its people. */
export async function readManagedSignIn(): Promise<ManagedSignIn | undefined> {
  const { getConfigValue } = managedApp.current;
  const host = await getConfigValue(Constants.EMM_HOST_KEY);
  if (!host) return undefined;
  const type = (await getConfigValue(Constants.EMM_AUTH_TYPE_KEY)).toLowerCase() || 'sso';
  if (type !== 'oauth') return { host, type };
  const [topologyUrl, clientId, clientSecret, quoteScope] = await Promise.all(
    [
      Constants.EMM_TOPOLGY_URL_KEY,
      Constants.EMM_CLIENT_ID_KEY,
      Constants.EMM_CLIENT_SECRET_KEY,
      Constants.EMM_CPQ_SCOPE_KEY,
    ].map((key) => getConfigValue(key)),
  );
  if (!topologyUrl || !clientId || !clientSecret) return { host };
  return { host, type, properties: buildOAuthProperties(host, { topologyUrl, clientId, clientSecret, quoteScope }) };
}

/** The text of a code that the user takes a picture of. Empty when there is none on it. */
export async function scanLink(): Promise<string> {
  try {
    return await scan();
  } catch (error) {
    if (error === VKErrors.BARCODE_SCAN_FAILED) return '';
    handleScanException(error);
    throw error;
  }
}
