import { RestError } from '../../../errors/restError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { isKey, isSameKey } from '../../../util/keys.ts';
import type { RecordValues } from '../../../util/values.ts';

/**
 * Fails as a lost answer does. Gateways, proxies and sign-in pages answer in the service's place, and then nobody knows
 * what became of the request.
 */
export function refuseAnswer(reason: string, cause?: unknown): never {
  throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, `This is no answer of the service: ${reason}`, cause);
}

/** The record that the service answers with: the one with this key, or a new one. */
export function expectRecord(answer: unknown, keyName: string, key?: unknown): RecordValues {
  if (!isObject(answer)) return refuseAnswer('there is no record in it');
  const found = answer[keyName];
  // Some types of child items have no key.
  if (keyName ? !isKey(found) : Object.keys(answer).length === 0) return refuseAnswer('its record has no key');
  if (isKey(key) && !isSameKey(found, key)) return refuseAnswer('it holds another record');
  return answer;
}
