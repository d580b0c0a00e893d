import { randomUUID } from 'node:crypto';
import type { Route } from '../route.ts';

/** Gives who has signed in a token for the services beside this one. */
export const tokenRelay: readonly Route[] = [
  {
    method: 'GET',
    path: '/hlvnRestApi/tokenrelay',
    answer: () => ({ status: 200, body: { access_token: randomUUID(), expires_in: 3600, token_type: 'Bearer' } }),
  },
];
