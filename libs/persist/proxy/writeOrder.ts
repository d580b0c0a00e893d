import { withoutQuery } from '../http/marks.ts';

/** Changes of one resource, of which the last must stand. New resources don't depend on each other. */
const ordered = ['PUT', 'PATCH', 'DELETE'];

export const hasOrder = ({ method }: Request): boolean => ordered.includes(method);

/** Lets changes of one resource happen one after another, on all pages of the site. */
export function inTurn(request: Request, work: () => Promise<Response>): Promise<Response> {
  // Browsers have locks on secure pages alone.
  if (!hasOrder(request) || !globalThis.navigator?.locks) return work();
  return navigator.locks.request(`persist-write ${withoutQuery(request.url)}`, { signal: request.signal }, work);
}
