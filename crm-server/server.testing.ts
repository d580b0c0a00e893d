/*
 * Sets up what server tests share: a small seed with one user, and a function that starts a server
 * and sends it authorized JSON requests.
 */
import { type Seed, type ServerOptions, startServer } from './index.ts';

export const recordsPath = '/crmRestApi/resources/latest';

const seed: Seed = {
  users: [{ name: 'ann', password: 'pass:wörd' }],
  resources: {
    accounts: {
      key: 'PartyId',
      records: [1, 2, 3, 4, 5].map((id) => ({ PartyId: `${id}`, OrganizationName: `A${id}` })),
    },
  },
};

export const basic = (name: string, password: string) =>
  `Basic ${Buffer.from(`${name}:${password}`).toString('base64')}`;

/** Starts a server that closes when the test ends. `call` sends requests as the first user of its seed. */
export async function startForTest(onTestFinished: (end: () => Promise<void>) => void, options: ServerOptions = {}) {
  // A seed in the options replaces the default one, and `call` then signs in as that seed's first
  // user.
  const server = await startServer({ seed, ...options });
  onTestFinished(() => server.close());
  const [user] = (options.seed ?? seed).users;
  const authorization = basic(user?.name ?? '', user?.password ?? '');
  const call = async (method: string, path: string, body?: unknown, headers: Record<string, string> = {}) => {
    const response = await fetch(server.url + path, {
      method,
      headers: { authorization, 'content-type': 'application/json', ...headers },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    // An empty body, as with status 204, stays an empty string, since `JSON.parse` would throw.
    // Malformed JSON rejects the call with a SyntaxError.
    const text = await response.text();
    return { status: response.status, headers: response.headers, body: text && JSON.parse(text) };
  };
  return { server, call };
}
