import type { Route } from '../route.ts';

/** Addresses on this server that the app knows by name. */
export const namedRoutes: readonly Route[] = [
  {
    method: 'GET',
    path: '/mobileRestApi/namedRoutes',
    answer: ({ origin }) => ({ status: 200, body: { records: `${origin}/crmRestApi/resources/latest` } }),
  },
];
