import { type CrmRequest, isJsonObject, type Json, type Route } from '../route.ts';
import type { User } from '../state.ts';

/** Returns the user. Throws on public routes that were called without credentials. */
export function userOf({ user }: CrmRequest): User {
  if (!user) throw new Error('Nobody has signed in');
  return user;
}

/** Reads the rights that the app asks about: `{ privilegeFilter: ["accounts.create", ...] }` */
function requestedRights(body: Json | undefined): readonly string[] {
  const filter = isJsonObject(body) ? body.privilegeFilter : undefined;
  return Array.isArray(filter) ? filter.filter((right) => typeof right === 'string') : [];
}

/** The signed-in user, with their settings and rights. */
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
      const { missingPrivileges = [] } = userOf(request);
      return {
        status: 200,
        body: { privileges: requestedRights(request.body).filter((right) => !missingPrivileges.includes(right)) },
      };
    },
  },
  {
    method: 'GET',
    path: '/mobileRestApi/userInfo',
    answer: (request) => ({ status: 200, body: { permissions: userOf(request).permissions ?? [] } }),
  },
];
