import { type CrmRequest, isJsonObject, type Json, type Route } from '../route.ts';
import type { User } from '../state.ts';

/** These routes are not open, so somebody has signed in. */
export function userOf({ user }: CrmRequest): User {
  if (!user) throw new Error('Nobody has signed in');
  return user;
}

/** What the app asked about: `{ privilegeFilter: ["accounts.create", ...] }` */
function askedRights(body: Json | undefined): readonly string[] {
  const filter = isJsonObject(body) ? body.privilegeFilter : undefined;
  return Array.isArray(filter) ? filter.filter((right) => typeof right === 'string') : [];
}

/** Who has signed in, what is set for that person, and what that person may do. */
export const signedInUser: readonly Route[] = [
  {
    method: 'GET',
    path: '/mobileRestApi/userSettings',
    answer(request) {
      const { name, settings } = userOf(request);
      return { status: 200, body: { UserName: name, ...settings } };
    },
  },
  {
    method: 'POST',
    path: '/mobileRestApi/userAccess',
    answer(request) {
      const { lacks = [] } = userOf(request);
      return { status: 200, body: { privileges: askedRights(request.body).filter((right) => !lacks.includes(right)) } };
    },
  },
  {
    method: 'GET',
    path: '/mobileRestApi/userInfo',
    answer: (request) => ({ status: 200, body: { permissions: userOf(request).permissions ?? [] } }),
  },
];
