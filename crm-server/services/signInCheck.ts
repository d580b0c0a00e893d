import type { Route } from '../route.ts';
import { userOf } from './signedInUser.ts';

/** Where the app tries user name and password. */
export const signInCheck: readonly Route[] = [
  {
    method: 'GET',
    path: '/crmRestApi/resources/latest/userSettings',
    answer: (request) => ({ status: 200, body: { UserName: userOf(request).name } }),
  },
];
