import type { Route } from '../route.ts';

/** Lets the app check, before anybody signs in, whether a CRM server has this address. */
export const ping: readonly Route[] = [
  {
    method: 'GET',
    path: '/crmRestApi/resources/latest',
    isPublic: true,
    answer: () => ({ status: 200, headers: { 'x-rest-framework-version': '9' }, body: {} }),
  },
];
