import { Runtime } from '../../runtime/runtime.ts';
import type { FunctionAction } from '../../state/store.ts';
import type { RouteDef, SentRequest } from '../requests/routeDef.ts';

class LastRequests {
  readonly byKey = new Map<string, RouteDef>();
}

const requests = () => Runtime.current.get(LastRequests).byKey;

/** Keeps what a list shows, for its next pages. It is forgotten with the list, as when the user signs out. */
export const rememberRequest =
  (key: string, request: RouteDef): FunctionAction<void> =>
  (_dispatch, getState) => {
    const { list } = getState();
    for (const known of requests().keys()) if (!list[known]) requests().delete(known);
    requests().set(key, request);
  };

/** A request for more of a list: the last one for it, with what the new one says otherwise. */
export function continueRequest(key: string, request: SentRequest): SentRequest {
  const last = requests().get(key);
  if (last?.objectName !== request.objectName) return request;
  const said = Object.entries(request).filter(([, value]) => value !== undefined);
  return { ...last, ...Object.fromEntries(said), id: request.id };
}
