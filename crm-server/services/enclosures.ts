/*
 * Finds an item like the child routes do, with the same 404 for items that the user can't read,
 * and sends one of its attributes as bytes, decoded from base64.
 */
import { Refusal, type Route } from '../route.ts';
import { childOf, itemOf } from './childObjects.ts';

/** The contents of attached files, which records don't include. */
export const enclosures: readonly Route[] = [
  {
    method: 'GET',
    path: '/crmRestApi/resources/latest/:type/:key/child/:child/:childKey/enclosure/:attribute',
    answer(request, state) {
      const content = itemOf(request, childOf(request, state))[request.param('attribute')];
      if (typeof content !== 'string') throw new Refusal(404, 'There is no such content');
      return { status: 200, body: Buffer.from(content, 'base64') };
    },
  },
];
