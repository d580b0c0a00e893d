/*
 * Signs users of the app in with the authorization code flow of OAuth 2.0 and PKCE. The
 * authorization page turns a user's session into a code and redirects to the app with it. The
 * token route then exchanges that code, or a refresh token, for new tokens. Both routes share
 * `state.signIns`, which links a code to its user, client, return address and challenge.
 */
import { type CrmRequest, Refusal, type Route } from '../route.ts';
import { tokenLife } from '../signIns.ts';
import { userOfSession } from './signInPages.ts';

/** The only app that this server knows. */
const client = { id: 'vkmobile', secret: 'feather-and-wire' };

/** Accepts the phone app's URL scheme, and the web build's page `signed-in.html` on the user's own machine. */
const isReturnAddress = (address: string) =>
  /^(vkm:\/\/|http:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?\/signed-in\.html)\?oAuth=true$/.test(address);

/**
 * Used both as the route's path and as the argument of `userOfSession`, so the two can't drift
 * apart.
 */
const authorization = '/oauth2/v1/authorize';

function parameter(query: URLSearchParams, name: string): string {
  const value = query.get(name);
  // `get` returns null for an absent name and an empty text for `name=`, and both are refused.
  if (!value) throw new Refusal(400, `"${name}" is missing`);
  return value;
}

function isClient({ headers }: CrmRequest): boolean {
  const secret = Buffer.from(`${client.id}:${client.secret}`).toString('base64');
  return headers.authorization === `Basic ${secret}`;
}

/** OAuth 2.0: the page on which users authorize the app, and the tokens that the app gets in return. */
export const oauth: readonly Route[] = [
  {
    method: 'GET',
    path: '/crmRestApi/resources/latest/mobileAuthConfigurations',
    answer: ({ origin }) => ({
      status: 200,
      body: { items: [{ APPId: 'vkm', ClientId: client.id, ClientSecret: client.secret, TopologyURL: origin }] },
    }),
  },
  {
    method: 'GET',
    path: '/crmRestApi/resources/latest/salesOrderCPQIntegrationConfigurations',
    answer: () => ({ status: 200, body: { items: [] } }),
  },
  {
    method: 'GET',
    path: authorization,
    isPublic: true,
    answer(request, state) {
      const { query } = request;
      const redirectUri = parameter(query, 'redirect_uri');
      // Checked before anything redirects, so a request with an unknown address gets an error here
      // and is never sent on to that address.
      if (parameter(query, 'client_id') !== client.id || !isReturnAddress(redirectUri)) {
        throw new Refusal(400, 'This app is not known here');
      }
      if (query.get('code_challenge_method') !== 'S256') throw new Refusal(400, 'The code challenge must use S256');
      const challenge = parameter(query, 'code_challenge');
      const user = userOfSession(authorization, request, state);
      // Anything but a user's name is already a complete answer, which replaces the redirect.
      if (typeof user !== 'string') return user;
      const code = state.signIns.createCode({ user, clientId: client.id, redirectUri, challenge });
      const answer = new URLSearchParams({ code, state: query.get('state') ?? '' });
      return { status: 303, headers: { location: `${redirectUri}&${answer}` } };
    },
  },
  {
    method: 'POST',
    path: '/oauth2/v1/token',
    isPublic: true,
    answer(request, { signIns }) {
      if (!isClient(request)) return { status: 401, body: { error: 'invalid_client' } };
      // A body that isn't text counts as a form without fields, and `field` then returns empty
      // texts.
      const fields = new URLSearchParams(typeof request.body === 'string' ? request.body : '');
      const field = (name: string) => fields.get(name) ?? '';
      const user =
        field('grant_type') === 'refresh_token'
          ? signIns.takeRefreshToken(field('refresh_token'))
          : signIns.takeCode(field('code'), client.id, field('redirect_uri'), field('code_verifier'));
      // Each successful exchange, including one with a refresh token, issues a new pair of tokens.
      if (!user) return { status: 400, body: { error: 'invalid_grant' } };
      return {
        status: 200,
        body: {
          access_token: signIns.createToken(user),
          token_type: 'Bearer',
          expires_in: tokenLife,
          refresh_token: signIns.createRefreshToken(user),
        },
      };
    },
  },
];
