import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RouteDef, SentRequest } from './routeDef.ts';

class RequestNumbers {
  list = 0;
  lov = 0;
}

const numbers = () => Runtime.current.get(RequestNumbers);

/** Returns the next number for a request for records. */
export const getNextFetchObjectsSeq = (): number => ++numbers().list;

/** Returns the next number for a request for a list of values. */
export const getNextLovObjectsSeq = (): number => ++numbers().lov;

/**
 * Adds a number to a request. Returns a copy, because a screen may send the same object again, and its old number would
 * make the answers look outdated.
 */
export function addRequestNumber(request: RouteDef): SentRequest {
  return { ...request, objectName: getResourceNameToUse(request.objectName), id: getNextFetchObjectsSeq() };
}
