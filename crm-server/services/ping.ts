import type { Route } from '../route.ts';

/** Lets the app find out that a CRM server answers here, before anybody has signed in. */
export const ping: readonly Route[] = [
  {
    method: 'GET',
    path: '/crmRestApi/resources/latest',
    isPublic: true,
    answer: () => ({ status: 200, headers: { 'x-rest-framework-version': '9' }, body: {} }),
  },
];
