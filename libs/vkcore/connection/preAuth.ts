import { Constants } from '../constants/index.ts';
import { isOnDevice } from '../device/device.ts';
import { isOffline } from '../device/deviceInfoProvider.ts';
import { RestError } from '../errors/restError.ts';
import { RestResponse } from '../errors/restResponse.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { exchange, handleFetchData } from './exchange.ts';
import type { RequestHeaders } from './headers.ts';
import { RESTVersionProvider } from './restVersionProvider.ts';
import { getServerTimeout } from './silentServer.ts';

/** Limits the wait for an answer, so that a silent server doesn't keep the user from trying again. */
const signInRequest = () => ({ responseTimeout: getServerTimeout() });

function failWhenOffline(): void {
  if (isOffline()) {
    throw new RestError(VKCoreErrorCode.NETWORK_OFFLINE, 'Network offline');
  }
}

const unknownFailure = (cause: unknown) =>
  new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, toError(cause).message, cause);

/** Sends a request before the user has signed in. Doesn't follow redirects, which lead to a sign-in page. */
export async function askBeforeSignIn(url: string, headers?: RequestHeaders): Promise<RestResponse> {
  try {
    const response = handleFetchData(await exchange(url, { ...signInRequest(), headers, redirect: 'manual' }));
    const { ok, status, statusText } = response;
    return ok ? response : new RestResponse(ok, status, statusText, undefined, response.headers);
  } catch (error) {
    throw unknownFailure(error);
  }
}

/**
 * Whether a ping was answered by the server itself, even if only to ask for credentials. Browsers report a redirect,
 * such as to a sign-in page, only by the status 0.
 */
export const isAnsweredByServer = ({ status }: RestResponse): boolean => status < 400 || status === 401;

/** Checks that the server answers, and stores its version. */
export async function ping(url: string): Promise<RestResponse> {
  failWhenOffline();
  const response = await askBeforeSignIn(url, {
    'Content-Type': 'application/json',
    channel: Constants.REQUEST_CHANNEL_NAME,
  });
  if (response.ok) RESTVersionProvider.getInstance().storeCurrentFrameworkVersionData(response);
  return response;
}

/** Checks whether the browser's own sign-in is still valid. */
export async function checkBrowserSignIn(url: string, headers?: RequestHeaders): Promise<RestResponse> {
  failWhenOffline();
  if (isOnDevice()) throw new RestError(VKCoreErrorCode.INVALID_REQUEST, 'Invalid Request');
  return askBeforeSignIn(url, headers);
}

/** Exchanges the cookies of a single sign-on for a new token. */
export async function relayToken(url: string, headers?: RequestHeaders): Promise<RestResponse> {
  failWhenOffline();
  const answer = await exchange(url, { ...signInRequest(), headers }).catch((error: unknown) => {
    throw unknownFailure(error);
  });
  try {
    return handleFetchData(answer);
  } catch (error) {
    // The server sent the sign-in page instead of a token.
    throw new RestError(VKCoreErrorCode.SSO_COOKIE_EXPIRED, toError(error).message, error);
  }
}
