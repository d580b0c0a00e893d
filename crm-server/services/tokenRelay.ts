/*
 * Turns a signed-in user, known from the request or from the browser session, into a new bearer
 * token, and answers with JSON or, for `format=html`, with a page that contains the same JSON.
 */
import type { Route } from '../route.ts';
import { tokenLife } from '../signIns.ts';
import { textPage, userOfSession } from './signInPages.ts';

const path = '/hlvnRestApi/tokenrelay';

/** Gives signed-in users a token for this server's services. */
export const tokenRelay: readonly Route[] = [
  {
    method: 'GET',
    path,
    isPublic: true,
    answer(request, state) {
      const user = request.user?.name ?? userOfSession(path, request, state);
      // Anything but a name is the redirect to the sign-in page.
      if (typeof user !== 'string') return user;
      const body = { access_token: state.signIns.createToken(user), expires_in: tokenLife, token_type: 'Bearer' };
      return request.query.get('format') === 'html'
        ? textPage('Signed in', JSON.stringify(body))
        : { status: 200, body };
    },
  },
];
