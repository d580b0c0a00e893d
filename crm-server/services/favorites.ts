/*
 * Lists, adds and removes the favorites of the signed-in user. Each favorite is one "type/key"
 * text in a set, which the shared state holds under the user's name. GET splits these texts again
 * to return type and key separately.
 */
import type { CrmRequest, Route } from '../route.ts';
import type { State } from '../state.ts';
import { recordOf, resourceOf } from './businessObjects.ts';
import { userOf } from './signedInUser.ts';

const root = '/mobileRestApi/favorites';

function favoritesOf(request: CrmRequest, { favorites }: State): Set<string> {
  const { name } = userOf(request);
  const userFavorites = favorites.get(name) ?? new Set();
  // Stores a newly created set at once, because PUT adds to the returned object and the addition
  // would otherwise be lost.
  favorites.set(name, userFavorites);
  return userFavorites;
}

const idOf = (request: CrmRequest) => `${request.param('type')}/${request.param('key')}`;

/**
 * The favorite records of each user. Adding a favorite again changes nothing, so that clients can repeat an unanswered
 * request.
 */
export const favorites: readonly Route[] = [
  {
    method: 'GET',
    path: root,
    answer(request, state) {
      const items = [...favoritesOf(request, state)].map((id) => {
        const [type = '', key = ''] = id.split('/');
        return { type, key };
      });
      return { status: 200, body: { items } };
    },
  },
  {
    method: 'PUT',
    path: `${root}/:type/:key`,
    answer(request, state) {
      // The result isn't used. The call comes first so that nothing is added if it throws.
      recordOf(request, resourceOf(request, state).records);
      favoritesOf(request, state).add(idOf(request));
      return { status: 204 };
    },
  },
  {
    method: 'DELETE',
    path: `${root}/:type/:key`,
    answer(request, state) {
      favoritesOf(request, state).delete(idOf(request));
      return { status: 204 };
    },
  },
];
