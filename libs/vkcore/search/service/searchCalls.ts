import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import type { RequestHandler } from '../../connection/requestHandler.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import {
  isElasticServerAvailable,
  setElasticServerAvailable,
  setElasticServerUnavailable,
} from '../../definition/searchAvailability.ts';
import { isOnline } from '../../device/deviceInfoProvider.ts';
import { RestError } from '../../errors/restError.ts';
import type { RestResponse } from '../../errors/restResponse.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { createUserCheck } from '../../runtime/createUserCheck.ts';
import { isObject } from '../../runtime/isObject.ts';

export const getRequestHandler = async (): Promise<RequestHandler> =>
  (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();

export const canCallService = (): boolean => isElasticServerAvailable() && !isInDemoMode() && isOnline();

/**
 * Calls the search service, unless it counts as unavailable. An error with `unavailableStatus` or a higher status makes
 * it count as unavailable.
 */
export async function callService(
  call: (handler: RequestHandler) => Promise<RestResponse>,
  unavailableStatus = 500,
): Promise<RestResponse> {
  if (!canCallService()) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, 'Elastic Server unavailable');
  const throwIfSignedOut = createUserCheck();
  try {
    const answer = await call(await getRequestHandler()).finally(throwIfSignedOut);
    setElasticServerAvailable();
    return answer;
  } catch (error) {
    if (error instanceof RestError && (error.restResponse?.status ?? 0) >= unavailableStatus) {
      VKCoreLogger.getLogger().error('Elastic Network error: ', error);
      setElasticServerUnavailable();
    }
    throw error;
  }
}

/** Returns the items of a response. Their members aren't checked. */
export const itemsOf = <Item>({ data }: RestResponse): Item[] | undefined =>
  isObject(data) && Array.isArray(data.items) ? data.items.filter((item: Item) => isObject(item)) : undefined;

/**
 * Timeout in milliseconds. All searches wait for the same descriptions, so a lost response would block them for
 * minutes.
 */
const descriptionTimeout = 20_000;

/** Fetches a list that describes what can be searched. */
export async function fetchItems<Item>(path: string, unavailableStatus?: number): Promise<Item[] | undefined> {
  const call = (handler: RequestHandler) => {
    handler.signal = AbortSignal.timeout(descriptionTimeout);
    return handler.invokeElasticGet(path);
  };
  return itemsOf(await callService(call, unavailableStatus));
}

/** Sends the request of a later `fetchItems` in advance. */
export async function sendEarly(path: string): Promise<void> {
  if (!canCallService()) return;
  const handler = await getRequestHandler();
  handler.signal = AbortSignal.timeout(descriptionTimeout);
  await handler.getEarly(`${handler.getSearchUrl()}/${path}`);
}
