import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RouteDef, SentRequest } from './routeDef.ts';

class RequestNumbers {
  list = 0;
  lov = 0;
}

const numbers = () => Runtime.current.get(RequestNumbers);

/** The next number of a request for records. */
export const getNextFetchObjectsSeq = (): number => ++numbers().list;

/** The next number of a request for a list of values. */
export const getNextLovObjectsSeq = (): number => ++numbers().lov;

/**
 * The request as it is sent. It is a copy: a screen may send its own object again, and an old number in it would make the
 * answers look old.
 */
export function toSentRequest(request: RouteDef): SentRequest {
  return { ...request, objectName: getResourceNameToUse(request.objectName), id: getNextFetchObjectsSeq() };
}
