import type { Route } from '../route.ts';
import { userOf } from './signedInUser.ts';

/** Addresses at which the app checks user name and password: from a browser, and from a phone. */
export const signInCheck: readonly Route[] = ['/crmRestApi/resources/latest/userSettings', '/crmUI/restvklwauth'].map(
  (path) => ({
    method: 'GET',
    path,
    answer: (request) => ({ status: 200, body: { UserName: userOf(request).name } }),
  }),
);
