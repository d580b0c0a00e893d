import { Constants } from '../constants/index.ts';
import { isOnDevice } from '../device/device.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { RestError } from '../errors/restError.ts';
import { RestResponse } from '../errors/restResponse.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { exchange, handleFetchData } from './exchange.ts';
import type { RequestHeaders } from './headers.ts';
import { RESTVersionProvider } from './restVersionProvider.ts';
import { getServerTimeout } from './silentServer.ts';

/** Users who sign in get an answer soon: a silent server must not stand in the way of the next try. */
const signInRequest = () => ({ patience: getServerTimeout() });

function failWhenOffline(): void {
  if (DeviceInfoProvider.getInstance().isOffline()) {
    throw new RestError(VKCoreErrorCode.NETWORK_OFFLINE, 'Network offline');
  }
}

const unknownFailure = (cause: unknown) =>
  new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, toError(cause).message, cause);

/** Calls before anybody has signed in. Redirections are not followed: they lead to a page for doing so. */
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
 * Whether it is the server that has answered a ping, be it only to ask who is there. Browsers tell nothing of a redirection,
 * such as to a page for signing in, but the status 0.
 */
export const isSignOfServer = ({ status }: RestResponse): boolean => status < 400 || status === 401;

/** Asks for a sign of life, and learns which version the server is. */
export async function ping(url: string): Promise<RestResponse> {
  failWhenOffline();
  const response = await askBeforeSignIn(url, {
    'Content-Type': 'application/json',
    channel: Constants.REQUEST_CHANNEL_NAME,
  });
  if (response.ok) RESTVersionProvider.getInstance().storeCurrentFrameworkVersionData(response);
  return response;
}

/** Whether a browser's own sign-in still holds. */
export async function checkBrowserSignIn(url: string, headers?: RequestHeaders): Promise<RestResponse> {
  failWhenOffline();
  if (isOnDevice()) throw new RestError(VKCoreErrorCode.INVALID_REQUEST, 'Invalid Request');
  return askBeforeSignIn(url, headers);
}

/** Trades the cookies of a single sign-on for a new token. */
export async function relayToken(url: string, headers?: RequestHeaders): Promise<RestResponse> {
  failWhenOffline();
  const answer = await exchange(url, { ...signInRequest(), headers }).catch((error: unknown) => {
    throw unknownFailure(error);
  });
  try {
    return handleFetchData(answer);
  } catch (error) {
    // The page for signing in came in the token's place.
    throw new RestError(VKCoreErrorCode.SSO_COOKIE_EXPIRED, toError(error).message, error);
  }
}
