/*
 * Holds the requirements for an HTTP client as data, along with the server side they rely on. Each
 * case sends its requests through the given client and boils the outcome down to a small value, to
 * be compared with `result`. `answerHttpCase` echoes what it received as JSON, so a case can tell
 * from the response what was really sent; a few paths behave differently, such as one that never
 * answers.
 */
import { type Http, HttpError, type HttpRequest } from './index.ts';

interface Case {
  readonly title: string;
  /** `address` is the URL of a server that responds with `answerHttpCase`. */
  readonly act: (http: Http, address: string) => Promise<unknown>;
  readonly result: unknown;
}

/** The part of Node's `IncomingMessage` that is used here. */
interface Incoming extends AsyncIterable<Uint8Array<ArrayBuffer>> {
  readonly url?: string | undefined;
  readonly headers: Readonly<Record<string, string | readonly string[] | undefined>>;
}

interface Outgoing {
  writeHead(status: number, headers: Readonly<Record<string, string>>): Outgoing;
  end(text?: string): unknown;
}

/** Responds with the content of the request, and allows clients to cache it. */
export async function answerHttpCase(request: Incoming, response: Outgoing): Promise<void> {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  for await (const part of request) parts.push(part);
  const { url, headers } = request;
  // Leaves the response open, so the client waits until its own timeout or abort ends the request.
  // The body has been read by then: an upload is taken in full and only the answer is missing.
  if (url === '/silent') return;
  if (url === '/nothing') response.writeHead(204, {}).end();
  else if (url === '/moved') response.writeHead(302, { location: '/text' }).end();
  else if (url === '/text') response.end('no JSON');
  else {
    const { authorization: user, cookie = '', 'content-type': type } = headers;
    // Gives the cases something to catch: a mixed-case name, leave to cache for ten minutes and,
    // for a request with credentials, a cookie that names the user.
    response.writeHead(url === '/missing' ? 404 : 200, {
      'X-Total': '3',
      'Cache-Control': 'private, max-age=600',
      ...(user && { 'Set-Cookie': `user=${user}; Path=/` }),
    });
    // Joined before decoding, since a chunk may end inside a character: `ä` takes two bytes in
    // UTF-8.
    const body = await new Blob(parts).text();
    response.end(JSON.stringify({ url, user, cookie, type, body }));
  }
}

async function fetchJson(http: Http, request: HttpRequest): Promise<Readonly<Record<string, string>>> {
  return Object((await http.request(request)).data);
}

/** Sends the data, and returns the content type and the body that the server received. */
const post =
  (data: NonNullable<HttpRequest['data']>, headers = {}): Case['act'] =>
  async (http, address) => {
    const { type = '', body = '' } = await fetchJson(http, { url: address, method: 'POST', data, headers });
    // Drops what varies between clients or runs: `text/plain;charset=UTF-8` becomes `text/plain`,
    // and of a form, whose boundary differs each time, only the file name remains.
    return [type.replace(/;.*/, ''), /filename="[^"]*"/.exec(body)?.[0] ?? body];
  };

const form = new FormData();
form.append('file', new File(['abc'], 'a.txt', { type: 'text/plain' }));

const requestFailure =
  (path: string, request: Omit<HttpRequest, 'url' | 'signal'> & { readonly abortAfter?: number }): Case['act'] =>
  async (http, address) => {
    const { abortAfter, ...others } = request;
    const signal = abortAfter && { signal: AbortSignal.timeout(abortAfter) };
    const pending = http.request({ url: address + path, ...others, ...signal });
    // A request that unexpectedly succeeds yields its response, which equals no expected code, so
    // the case fails.
    return pending.catch((error: unknown) => (error instanceof HttpError ? error.code : error));
  };

/** Requirements for the requests of every phone and browser. */
export const httpCases: readonly Case[] = [
  {
    title: 'resolves whatever the status, with lowercase header names',
    act: async (http, address) => {
      const { status, statusText, headers } = await http.request({ url: `${address}/missing` });
      return [status, statusText, headers['x-total']];
    },
    result: [404, 'Not Found', '3'],
  },
  {
    title: 'encodes parameters and appends them to those of the URL',
    act: async (http, address) => {
      // The name holds `&` and the value `+`, which would split the query or be read as a space if
      // sent bare; they have to arrive as `%26` and `%2B`. The fragment `#top` must not reach the
      // server.
      const params = { 'q&': "Name eq 'Ü+1'", limit: 5 };
      return (await fetchJson(http, { url: `${address}/a?x=1#top`, params })).url;
    },
    result: '/a?x=1&q%26=Name%20eq%20%27%C3%9C%2B1%27&limit=5',
  },
  { title: 'sends JSON', act: post({ a: 1 }), result: ['application/json', '{"a":1}'] },
  { title: 'sends text', act: post('a=1'), result: ['text/plain', 'a=1'] },
  { title: 'sends a blob', act: post(new Blob(['abc'], { type: 'image/png' })), result: ['image/png', 'abc'] },
  { title: 'sends bytes', act: post(new TextEncoder().encode('abc').subarray(1)), result: ['', 'bc'] },
  { title: 'sends a form', act: post(form), result: ['multipart/form-data', 'filename="a.txt"'] },
  {
    title: 'keeps the content type given by the caller',
    act: post({}, { 'Content-Type': 'application/merge-patch+json' }),
    result: ['application/merge-patch+json', '{}'],
  },
  {
    title: 'sends and receives a large text completely',
    act: async (http, address) => {
      // Two million characters, three million bytes in UTF-8. Only the outcome of the comparison
      // is returned, which keeps a failure message short.
      const data = 'äb'.repeat(1_000_000);
      return (await fetchJson(http, { url: address, method: 'POST', data })).body === data;
    },
    result: true,
  },
  {
    title: 'accepts a response without content',
    act: async (http, address) => {
      const { status, data } = await http.request({ url: `${address}/nothing`, method: 'DELETE' });
      return [status, data];
    },
    result: [204, ''],
  },
  {
    title: 'returns a text if the response is not JSON, even after a redirect',
    act: async (http, address) => (await http.request({ url: `${address}/moved` })).data,
    result: 'no JSON',
  },
  {
    title: 'returns a manual redirect itself, or the status 0',
    act: async (http, address) =>
      [0, 302].includes((await http.request({ url: `${address}/moved`, redirect: 'manual' })).status),
    result: true,
  },
  {
    title: 'never returns a cached response to the next user, even if the server allows caching',
    act: async (http, address) => {
      const requestAs = async (authorization: string, data?: string) => {
        // Compares with undefined because '' is a body too: `requestAs('ann', '')` has to be a
        // POST. Spreading false adds nothing.
        const body = data !== undefined && ({ method: 'POST', data } as const);
        return (await fetchJson(http, { url: `${address}/me`, headers: { authorization }, ...body })).user;
      };
      // One after the other and to one address, so a cache could serve each response from the one
      // before. The POST checks that its answer isn't kept for the GET that follows.
      return [await requestAs('ann'), await requestAs('kim'), await requestAs('ann', ''), await requestAs('kim')];
    },
    result: ['ann', 'kim', 'ann', 'kim'],
  },
  {
    title: 'stores no cookies by which a server could take the next user for the previous one',
    act: async (http, address) => {
      for (const data of [undefined, 'a']) {
        const body = data && ({ method: 'POST', data } as const);
        await fetchJson(http, { url: address, headers: { authorization: 'ann' }, ...body });
      }
      // Sent without credentials: the server echoes the cookies it got, so `user=ann` here would
      // come from a response above.
      return /user=/.test((await fetchJson(http, { url: address })).cookie ?? '');
    },
    result: false,
  },
  { title: 'times out if no data is transferred', act: requestFailure('/silent', { timeout: 20 }), result: 'timeout' },
  {
    title: 'can have a shorter timeout until the response begins',
    act: requestFailure('/silent', { timeout: 60_000, responseTimeout: 20 }),
    result: 'timeout',
  },
  {
    title: 'times out if an upload stalls',
    act: requestFailure('/silent', { method: 'POST', data: 'a', timeout: 20 }),
    result: 'timeout',
  },
  { title: 'can be aborted', act: requestFailure('/silent', { abortAfter: 20 }), result: 'aborted' },
  {
    title: 'can be aborted during an upload',
    act: requestFailure('/silent', { method: 'POST', data: 'a', abortAfter: 20 }),
    result: 'aborted',
  },
];
