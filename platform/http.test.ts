/*
 * Checks how addresses are rewritten for the gateway, how JSON with large keys is read, and how a
 * transfer sends data and ends. Most transfers go to a local HTTP server that returns what it
 * received, so the tests see the request as it arrived. The last tests pass their own sender and
 * use fake timers instead, so that minutes of waiting take no real time.
 */
import { createServer, type Server } from 'node:http';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { parseExactly } from './exactJson.ts';
import { throughGateway } from './http.browser.ts';
import { type Send, transfer } from './http.transfer.ts';

// Only https addresses of another origin are moved below the gateway's path, with host, port and
// query but without the fragment. The ".." parts are resolved before that, so they can't climb out
// of the gateway's path. An address that can't be parsed stays as it is.
it.each([
  ['orders?limit=5', 'https://app.test/orders?limit=5'],
  ['https://app.test/orders', 'https://app.test/orders'],
  ['https://crm.test/rest/a%20b?q=a%2Fb#top', 'https://app.test/gateway/crm.test/rest/a%20b?q=a%2Fb'],
  ['https://crm.test:8443/rest', 'https://app.test/gateway/crm.test:8443/rest'],
  ['https://crm.test/../../admin', 'https://app.test/gateway/crm.test/admin'],
  ['http://crm.test/rest', 'http://crm.test/rest'],
  ['https://', 'https://'],
])('calls %s as %s', (url, called) => {
  expect(throughGateway(url, 'https://app.test/index.html', '/gateway/')).toBe(called);
});

it('reads keys exactly that are too large for a number', () => {
  // 9007199254740991 is the largest safe integer and stays a number despite its 16 digits. The
  // fraction and 1e20 aren't plain runs of digits, so they stay numbers too. Digits inside a text
  // must not get quotes of their own, even after an escaped quote.
  const document = String.raw`{"id":300100000000000123,"no":[9007199254740991,-300100000000000124],"share":0.12345678901234568,
    "text":"say \"300100000000000123\", 12345678901234567890","rate":1e20}`;
  expect(parseExactly(document)).toEqual({
    id: '300100000000000123',
    no: [9007199254740991, '-300100000000000124'],
    share: 0.12345678901234568,
    text: 'say "300100000000000123", 12345678901234567890',
    rate: 1e20,
  });
});

describe('a transfer', () => {
  let server: Server;
  let address: string;

  beforeAll(async () => {
    server = createServer(async (request, response) => {
      const body = Buffer.concat(await request.toArray()).toString();
      // Leaves the request open without an answer, for the tests of timeouts and aborting.
      if (request.url === '/silent') return;
      if (request.url === '/moved') response.writeHead(302, { location: '/text' }).end();
      else if (request.url === '/text') response.end('no JSON');
      else {
        response.writeHead(request.url === '/missing' ? 404 : 200, { 'X-Total': '3' });
        response.end(JSON.stringify({ url: request.url, type: request.headers['content-type'], body }));
      }
    });
    // Port 0 lets the system choose a free port, so the address is known only once the server
    // listens.
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const bound = server.address();
    address = `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : ''}`;
  });

  afterAll(() => {
    // `close` alone doesn't end active connections, and requests to "/silent" never get an answer
    // that would finish them.
    server.closeAllConnections();
    server.close();
  });

  // A 404 is an answer like any other, so it resolves instead of rejecting.
  it('resolves with every answer, headers by lower-case name', async () => {
    expect(await transfer({ url: `${address}/missing` })).toMatchObject({
      status: 404,
      statusText: 'Not Found',
      headers: { 'x-total': '3' },
      data: { url: '/missing' },
    });
  });

  // The address already has a query, so the parameters follow with "&", and the fragment isn't
  // sent. A space becomes "%20" and a plus "%2B", since a bare "+" could be read as a space.
  it('encodes parameters behind those of the address', async () => {
    const { data } = await transfer({ url: `${address}/a?x=1#top`, params: { 'q&': "Name eq 'Ü+1'", limit: 5 } });
    expect(data).toMatchObject({ url: '/a?x=1&q%26=Name%20eq%20%27%C3%9C%2B1%27&limit=5' });
  });

  const form = new FormData();
  form.append('file', new File(['abc'], 'a.txt', { type: 'text/plain' }));

  // The bytes are a view that starts at the second byte of its buffer, so sending the whole buffer
  // would arrive as "abc". The form's type is matched only at its start, because a boundary
  // follows.
  it.each([
    ['JSON', { a: 1 }, { type: 'application/json', body: '{"a":1}' }],
    ['text', 'a=1', { type: expect.stringMatching('text/plain'), body: 'a=1' }],
    ['a blob', new Blob(['abc'], { type: 'image/png' }), { type: 'image/png', body: 'abc' }],
    ['bytes', new TextEncoder().encode('abc').subarray(1), { body: 'bc' }],
    ['a form', form, { type: expect.stringMatching('^multipart/form-data'), body: expect.stringContaining('"a.txt"') }],
  ])('sends %s', async (_kind, data, arrived) => {
    expect((await transfer({ url: address, method: 'POST', data })).data).toMatchObject(arrived);
  });

  it('keeps the content type that the caller names', async () => {
    const headers = { 'Content-Type': 'application/merge-patch+json' };
    const { data } = await transfer({ url: address, method: 'PATCH', headers, data: {} });
    expect(data).toMatchObject({ type: headers['Content-Type'] });
  });

  // Also shows that redirections are followed by default: "/moved" leads to "/text".
  it('gives what is no JSON as text', async () => {
    expect((await transfer({ url: `${address}/moved` })).data).toBe('no JSON');
  });

  it('gives a redirection itself when told to', async () => {
    expect((await transfer({ url: `${address}/moved`, redirect: 'manual' })).status).toBe(302);
  });

  // The caller's signal gives "aborted" even though it is itself a timeout. ":1" puts a second
  // port behind the address, which makes it invalid, so no request can leave.
  it.each([
    ['timeout', { url: '/silent', timeout: 20 }],
    ['timeout', { url: '/silent', patience: 20 }],
    ['aborted', { url: '/silent', signal: AbortSignal.timeout(20) }],
    ['no-answer', { url: ':1' }],
  ])('rejects with "%s" when no answer comes', async (code, request) => {
    await expect(transfer({ ...request, url: address + request.url })).rejects.toMatchObject({
      name: 'HttpError',
      code,
    });
  });
});

// Pauses in seconds, against a patience of 60 while sending and a timeout of 300 while receiving.
// Each movement starts the wait anew: 3 × 50 and 3 × 290 pass although their sums exceed the
// limits, while a single pause of 70 or 310 doesn't.
it.each([
  ['leaves slowly', [50, 50, 50], [], 'answered'],
  ['stands still on its way', [50, 70], [], 'timeout'],
  ['is answered slowly', [], [290, 290, 290], 'answered'],
  ['gets half an answer', [], [290, 310], 'timeout'],
])('a request that %s has as long as something moves', async (_, leaving, arriving, end) => {
  // Only these two are faked, so promises and streams keep working as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const pass = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));
  const send: Send = async (_url, { signal }, moved) => {
    for (const seconds of leaving) {
      await pass(seconds);
      // Rejects as a real sender would once the transfer has given up, and before it reports more
      // progress.
      signal?.throwIfAborted();
      moved();
    }
    const body = new ReadableStream({
      async start(controller) {
        for (const seconds of arriving) {
          await pass(seconds);
          if (signal?.aborted) return controller.error(signal.reason);
          controller.enqueue(new Uint8Array(1));
        }
        controller.close();
      },
    });
    return new Response(body);
  };
  const request = { url: 'https://crm.test', patience: 60_000, timeout: 300_000 };
  const outcome = transfer(request, send).then(
    () => 'answered',
    ({ code }) => code,
  );
  // Also runs timers that are set while others fire, so the whole chain of pauses and limits is
  // finished here.
  await vi.runAllTimersAsync();
  expect(await outcome).toBe(end);
});
