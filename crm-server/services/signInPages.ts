import { type Answer, type CrmRequest, Refusal, type Route } from '../route.ts';
import { basicAuthorization, findUser } from '../signIn.ts';
import type { State } from '../state.ts';

const page = (content: string): Answer => ({
  status: 200,
  headers: {
    'content-type': 'text/html; charset=utf-8',
    'content-security-policy': "default-src 'none'; frame-ancestors 'none'; base-uri 'none'",
  },
  body: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">${content}</html>`,
});

/** Answers with a text as a page, so that a browser window can show it. */
export const textPage = (title: string, text: string): Answer => page(`<title>${title}</title><body>${text}</body>`);

const form = (hint: string) =>
  page(`<title>Company sign-in</title><body><h1>Company sign-in</h1><form method="post"><p>${hint}</p>
    <p><label>User name <input name="username" autocomplete="username" autofocus required></label></p>
    <p><label>Password <input name="password" type="password" autocomplete="current-password" required></label></p>
    <p><button>Sign in</button></p></form></body>`);

/**
 * Returns the name of the signed-in user. If nobody has signed in, returns a redirect to the sign-in page, which leads
 * back to `path`.
 */
export function userOfSession(path: string, { headers, query }: CrmRequest, { signIns }: State): string | Answer {
  const { bySession } = signIns.userOf(headers);
  if (bySession) return bySession;
  const next = encodeURIComponent(`${path}?${query}`);
  return { status: 302, headers: { location: `/sso/login?next=${next}` } };
}

function fieldsOf({ body }: CrmRequest): URLSearchParams {
  return new URLSearchParams(typeof body === 'string' ? body : '');
}

/** The company's own sign-in page, which other services rely on. */
export const signInPages: readonly Route[] = [
  {
    method: 'GET',
    path: '/sso/login',
    isPublic: true,
    answer: () => form('One sign-in for all of your company’s apps.'),
  },
  {
    method: 'POST',
    path: '/sso/login',
    isPublic: true,
    answer(request, { users, signIns }) {
      const fields = fieldsOf(request);
      const next = request.query.get('next') ?? '';
      // Otherwise, a link to this page could lead users to an attacker's page.
      if (!/^\/[^/\\]/.test(next)) throw new Refusal(400, 'The page to continue with must be on this server');
      const authorization = basicAuthorization(fields.get('username') ?? '', fields.get('password') ?? '');
      const user = findUser(authorization, users);
      if (!user) return form('Wrong user name or password.');
      const cookie = `crm-session=${signIns.openSession(user.name)}; Path=/; HttpOnly; SameSite=Lax`;
      return { status: 303, headers: { location: next, 'set-cookie': cookie } };
    },
  },
  ...['/zum/server/logout', '/oauth2/v1/userlogout'].map(
    (path): Route => ({
      method: 'GET',
      path,
      isPublic: true,
      answer({ headers }, { signIns }) {
        const { bySession, byToken } = signIns.userOf(headers);
        for (const user of [bySession, byToken]) if (user) signIns.signOut(user);
        return textPage('Signed out', 'You’ve signed out.');
      },
    }),
  ),
];
