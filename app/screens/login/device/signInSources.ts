import { managedApp } from '../../../auth/managedApp.ts';
import { buildOAuthProperties, type OAuthProperties } from '../../../auth/oAuthProperties.ts';
import { handleScanException, scan } from '../../../device/deviceUtils.ts';
import { Constants, VKErrors } from '../../../vocabulary/index.ts';

// Sources that tell a phone where to sign in, so that the user doesn't have to type it.

/** The company's settings for signing in. */
interface ManagedSignIn {
  readonly host: string;
  /** If undefined or unknown, the user chooses the sign-in method. */
  readonly type?: string;
  readonly properties?: OAuthProperties;
}

/** Undefined if the company doesn't manage the sign-in. */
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

/** Returns the text of a code that the user takes a photo of. Empty if there is no code in the photo. */
export async function scanLink(): Promise<string> {
  try {
    return await scan();
  } catch (error) {
    if (error === VKErrors.BARCODE_SCAN_FAILED) return '';
    handleScanException(error);
    throw error;
  }
}
