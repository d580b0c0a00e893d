import { RestError } from '../../../errors/restError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { isKey, isSameKey } from '../../../util/keys.ts';
import type { RecordValues } from '../../../util/values.ts';

/**
 * Throws the same error as for a lost answer. Gateways, proxies and sign-in pages can answer instead of the service, so
 * the outcome of the request is unknown.
 */
export function throwInvalidAnswer(reason: string, cause?: unknown): never {
  throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, `The answer isn't from the service: ${reason}`, cause);
}

/**
 * Returns the record in the service's answer: the one with this key, or a new one. Throws if the answer doesn't contain
 * it.
 */
export function expectRecord(answer: unknown, keyName: string, key?: unknown): RecordValues {
  if (!isObject(answer)) return throwInvalidAnswer('it contains no record');
  const found = answer[keyName];
  // Some types of child items have no key.
  if (keyName ? !isKey(found) : Object.keys(answer).length === 0) return throwInvalidAnswer('its record has no key');
  if (isKey(key) && !isSameKey(found, key)) return throwInvalidAnswer('it contains another record');
  return answer;
}
