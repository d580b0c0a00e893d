import { Runtime } from '../../runtime/runtime.ts';
import type { FunctionAction } from '../../state/store.ts';
import type { RouteDef, SentRequest } from '../requests/routeDef.ts';

class LastRequests {
  readonly byKey = new Map<string, RouteDef>();
}

const requests = () => Runtime.current.get(LastRequests).byKey;

/**
 * Remembers the request of a list for its next pages. Forgets the requests of lists that no longer exist, for example
 * after the user has signed out.
 */
export const rememberRequest =
  (key: string, request: RouteDef): FunctionAction<void> =>
  (_dispatch, getState) => {
    const { list } = getState();
    for (const listKey of requests().keys()) if (!list[listKey]) requests().delete(listKey);
    requests().set(key, request);
  };

/** Returns a request for more rows: the list's last request, overridden by the options of the new one. */
export function continueRequest(key: string, request: SentRequest): SentRequest {
  const last = requests().get(key);
  if (last?.objectName !== request.objectName) return request;
  const definedOptions = Object.entries(request).filter(([, value]) => value !== undefined);
  return { ...last, ...Object.fromEntries(definedOptions), id: request.id };
}
