/*
 * Checks the gateway over real local connections: a simulated host records or shapes the traffic,
 * a server forwards to it, and the tests compare what each side receives. They cover forwarding
 * and refusals, redirects, cookies and credentials, separation of users, and limits on size and
 * idle time. Each test calls `start` for its own pair of servers, which is closed when the test
 * ends. `sendRaw` serves the cases in which the exact bytes of a request matter.
 */
import { EventEmitter, once } from 'node:events';
import { createServer, type IncomingMessage, type OutgoingHttpHeaders, type RequestListener, request } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import type { Readable, Writable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type GatewayOptions, startServer } from './index.ts';
import { send } from './request.testing.ts';

/**
 * Starts a gateway to "crm.example", which is simulated by `answer`, and to "own.example", the server's own services.
 */
async function start(answer: RequestListener, options: Omit<GatewayOptions, 'hosts'> = {}) {
  // Port 0 lets the system choose a free port, which is known only after "listening".
  const host = createServer(answer).listen(0, '127.0.0.1');
  await once(host, 'listening');
  // `as const` keeps the template type, which `hosts` requires; a plain string isn't a `Place`.
  const hostUrl = `http://127.0.0.1:${(host.address() as AddressInfo).port}` as const;
  const lines: string[] = [];
  // "crm.example" and "alias.example" lead to the same simulated host, so a test can tell them
  // apart only by the Host header.
  const server = await startServer({
    gateway: {
      hosts: { 'crm.example': hostUrl, 'alias.example': hostUrl, 'own.example': 'here', 'idp.example:8443': 'https' },
      ...options,
    },
    log: (line) => lines.push(line),
  });
  // The gateway keeps connections open for reuse, and some tests leave requests unanswered. Such
  // connections would keep the simulated host from closing, so they are cut.
  onTestFinished(async () => {
    await server.close();
    host.closeAllConnections();
    host.close();
  });
  return { server, lines, hostUrl };
}

test('requests reach a listed host as if they came from a phone, and get its whole response', async () => {
  let received: IncomingMessage | undefined;
  let body = '';
  const { server } = await start(async (request, response) => {
    received = request;
    body = await text(request);
    response.writeHead(201, {
      connection: 'x-line',
      'x-line': '1',
      'x-version': '7',
      'clear-site-data': '"*"',
      'www-authenticate': 'Basic',
      'cache-control': 'private, max-age=600',
    });
    response.end('answer');
  });
  const { host } = new URL(server.url);
  // The host name is matched in lower case and without ":443". The encoded slash must arrive
  // unchanged, and the dots are allowed here because only the part before "?" is checked for "..".
  const answer = await send(server.url, '/gateway/CRM.example:443/a%2Fb?q=%2e%2e/%2e%2e', {
    method: 'DELETE',
    headers: {
      host,
      origin: server.url,
      'sec-fetch-site': 'same-origin',
      cookie: 'other=1; gateway.sid=2',
      authorization: 'Basic abc',
      connection: 'x-hop',
      'x-hop': '1',
      'transfer-encoding': 'chunked',
    },
    body: 'sent',
  });
  expect([received?.method, received?.url, body]).toEqual(['DELETE', '/a%2Fb?q=%2e%2e/%2e%2e', 'sent']);
  // Only the cookie with the prefix "gateway." is forwarded, and without that prefix. The other
  // one belongs to the gateway's origin, not to this host.
  expect(received?.headers).toMatchObject({ host: 'crm.example', authorization: 'Basic abc', cookie: 'sid=2' });
  // "x-hop" must be dropped because the Connection header lists it, which limits it to a single
  // connection. "x-line" is the same case in the response.
  for (const name of ['origin', 'sec-fetch-site', 'x-hop']) expect(received?.headers).not.toHaveProperty(name);
  expect([answer.status, answer.body, answer.headers['x-version']]).toEqual([201, 'answer', '7']);
  for (const name of ['x-line', 'clear-site-data', 'www-authenticate']) expect(answer.headers).not.toHaveProperty(name);
  // The simulated host sends no such policy and allows caching for 600 seconds, so both values
  // come from the gateway.
  expect(answer.headers['content-security-policy']).toContain('sandbox');
  expect(answer.headers['cache-control']).toBe('no-store');
});

// An unlisted name gives 403, and a listed host with a forbidden path gives 400. A host without a
// path gives 403, because the URL pattern then doesn't match and the name stays empty. The origin
// "null" can't be parsed as a URL, so it never equals the server's own host. Cases with empty
// headers count as the app's own calls. The last case shows that dots within a longer name are no
// step upwards.
test.each([
  ['an unlisted host', '/gateway/other.example/', {}, 403],
  ['a name that every object inherits', '/gateway/constructor/', {}, 403],
  ['a listed name before an unlisted one', '/gateway/crm.example@other.example/', {}, 403],
  ['another port of a listed host', '/gateway/crm.example:8080/', {}, 403],
  ['a path with ".."', '/gateway/crm.example/a/../../b', {}, 400],
  ['an encoded ".."', '/gateway/crm.example/a/%2E%2e/b', {}, 400],
  ['a ".." that is encoded twice', '/gateway/crm.example/a/%252e%252e%252fb', {}, 400],
  ['a ".." with backslashes', '/gateway/crm.example/a%5c..%5cb', {}, 400],
  ['a ".." with a parameter', '/gateway/crm.example/a/..;x/b', {}, 400],
  ['a ".." after a fragment', '/gateway/crm.example/a#/../b', {}, 400],
  ['a host without a path', '/gateway/crm.example', {}, 403],
  ["another site's call", '/gateway/crm.example/', { 'sec-fetch-site': 'cross-site' }, 403],
  ["another port's call", '/gateway/crm.example/', { 'sec-fetch-site': 'same-site' }, 403],
  ["another origin's call", '/gateway/crm.example/', { origin: 'http://evil.example' }, 403],
  ['a call with the origin "null"', '/gateway/crm.example/', { origin: 'null' }, 403],
  ['anything else', '/gateway/crm.example/a..b/...', {}, 200],
])('for %s, the request to %s with the headers %j gets the status %i', async (_, path, headers, status) => {
  let calls = 0;
  const { server } = await start((_request, response) => {
    calls++;
    response.end();
  });
  // The path is passed separately from the server's URL. Resolving it with `URL` would remove the
  // ".." before the gateway sees it.
  expect((await send(server.url, path, { headers })).status).toBe(status);
  // The status alone wouldn't show whether the host was contacted before the refusal.
  expect(calls).toBe(status === 200 ? 1 : 0);
});

test.each([
  ['/b?c=1', '/gateway/crm.example/b?c=1'],
  ['c', '/gateway/crm.example/a/c'],
  ['https://own.example/x', '/gateway/own.example/x'],
  ['https://idp.example:8443/x', '/gateway/idp.example:8443/x'],
  ['https://other.example/x', 'https://other.example/x'],
  ['//other.example/x', '//other.example/x'],
  ['app://own.example/?code=1', 'app://own.example/?code=1'],
])('a redirect to %s becomes one to %s', async (location, expected) => {
  const { server } = await start((_, response) => response.writeHead(302, { location }).end());
  // The call has no Authorization header, so no rewritten address gets the mark for another host's
  // credentials.
  expect((await send(server.url, '/gateway/crm.example/a/b')).headers.location).toBe(expected);
});

test('credentials for one host are not sent to another host after a redirect', async () => {
  const receivedRequests: unknown[] = [];
  const { server } = await start(({ url, headers }, response) => {
    receivedRequests.push([headers.host, url, headers.authorization]);
    // "/d" has no entry, so it is answered with 200 and no location, which ends the loop below.
    const location = { '/a': '/b', '/b': 'https://alias.example/c', '/c': '/d' }[url ?? ''];
    response.writeHead(location ? 302 : 200, location ? { location } : {}).end();
  });
  const headers = { authorization: 'Basic niamh' };
  // Sends the same headers at each step, as browsers do within one origin. The step from "/b"
  // leads to "/gateway/!alias.example/c", where "!" makes the gateway leave out the credentials.
  // The mark has to survive the next redirect too, or "/d" would receive them although it's on the
  // same host as "/c".
  for (let path: string | undefined = '/gateway/crm.example/a'; path; ) {
    path = (await send(server.url, path, { headers })).headers.location;
  }
  expect(receivedRequests).toEqual([
    ['crm.example', '/a', headers.authorization],
    ['crm.example', '/b', headers.authorization],
    ['alias.example', '/c', undefined],
    ['alias.example', '/d', undefined],
  ]);
});

test('cookies stay with the host that set them', async () => {
  const { server } = await start((_, response) => {
    response.setHeader('set-cookie', [
      '__Host-a=1; Path=/; Secure; Domain=example; SameSite=None',
      'b=2; Max-Age=9',
      'c=3; Path=/../own.example/',
    ]);
    response.end();
  });
  // All hosts share the gateway's origin in the browser, so the path has to separate their
  // cookies. "Path=/" becomes the host's own directory. The path with ".." would lead to another
  // host's directory, so it's dropped, and the browser then derives the path from the requested
  // URL. Domain and the host's SameSite value are dropped as well.
  expect((await send(server.url, '/gateway/crm.example/')).headers['set-cookie']).toEqual([
    'gateway.__Host-a=1; Path=/gateway/crm.example/; HttpOnly; SameSite=Strict',
    'gateway.b=2; Max-Age=9; HttpOnly; SameSite=Strict',
    'gateway.c=3; HttpOnly; SameSite=Strict',
  ]);
});

test('uploads are sent only with their own credentials, not with cookies of a previous user', async () => {
  // Differs from `undefined`, so that the test fails if the host is never called.
  let cookie: string | undefined = 'none yet';
  const { server } = await start((request, response) => {
    ({ cookie } = request.headers);
    response.setHeader('set-cookie', 'sid=kim').end();
  });
  // The credentials and the cookie belong to different users. Since a page can't leave the cookie
  // out, the gateway has to, and it must not pass on the new cookie either.
  const headers = { authorization: 'Basic kim', cookie: 'gateway.sid=niamh' };
  const answer = await send(server.url, '/gateway/crm.example/', { method: 'POST', headers, body: 'file' });
  expect([cookie, answer.headers['set-cookie']]).toEqual([undefined, undefined]);
});

/** Sends a request exactly as written, and returns the whole response. */
async function sendRaw(url: string, lines: readonly string[], body: string): Promise<string> {
  const { hostname, port, host } = new URL(url);
  const socket = connect(Number(port), hostname);
  // The empty item produces the blank line that ends the headers. "Connection: close" makes the
  // server end the connection after its answer; otherwise `text` would wait for more.
  socket.write([...lines, `Host: ${host}`, 'Connection: close', '', body].join('\r\n'));
  return text(socket);
}

test.each([
  [
    'Content-Length is listed in the Connection header',
    ['Content-Length: 36', 'Connection: Content-Length'],
    undefined,
  ],
  [
    'Transfer-Encoding is listed in the Connection header',
    ['Transfer-Encoding: chunked', 'Connection: Transfer-Encoding'],
    'chunked',
  ],
])('a body never counts as a second request if %s', async (_, headers, coding) => {
  const received: string[] = [];
  const { server } = await start(async (request, response) => {
    received.push(`${request.method} ${request.url} ${await text(request)}`);
    response.end();
  });
  // These are 36 bytes, as the Content-Length above says: 22 for the request line, 12 for Host and
  // 2 for the blank line. If the gateway removed the length or the coding because Connection lists
  // it, the host could read them as a request of its own.
  const hidden = 'GET /secret HTTP/1.1\r\nHost: a.ie\r\n\r\n';
  // The chunk size is hexadecimal, so 36 is written as "24". The chunk of size 0 ends the body.
  const body = coding ? `${hidden.length.toString(16)}\r\n${hidden}\r\n0\r\n\r\n` : hidden;
  for (const method of ['GET', 'DELETE', 'POST']) {
    const answer = await sendRaw(server.url, [`${method} /gateway/crm.example/a HTTP/1.1`, ...headers], body);
    expect(answer).toMatch(/^HTTP\/1.1 200 /);
  }
  // One entry per method, with the hidden request as its body. A separate entry for "/secret"
  // would mean that the host had split the body off.
  expect(received).toEqual(['GET', 'DELETE', 'POST'].map((method) => `${method} /a ${hidden}`));
});

test('users never share a connection to a host', async () => {
  // The port from which the gateway connects identifies the connection.
  const { server } = await start((request, response) => response.end(String(request.socket.remotePort)));
  const connectionOf = async (headers: OutgoingHttpHeaders) =>
    (await send(server.url, '/gateway/crm.example/', { headers })).body;
  const [niamh, kim] = [{ authorization: 'Basic niamh' }, { cookie: 'gateway.sid=kim' }];
  const connections = [
    await connectionOf(niamh),
    await connectionOf(kim),
    await connectionOf({}),
    await connectionOf({}),
  ];
  // The two calls without credentials count separately: nothing tells their users apart, so each
  // gets a new connection.
  expect(new Set(connections).size).toBe(4);
  // A user's own connection is reused, as long as the next call comes before the idle connection
  // is closed.
  expect([await connectionOf(niamh), await connectionOf(kim)]).toEqual(connections.slice(0, 2));
});

test("the server's own services are available under a listed host name, which their links contain", async () => {
  // This host never answers, so a call forwarded to it by mistake would hang.
  const { server } = await start(() => {});
  const authorization = `Basic ${btoa('niamh.doyle:perch-on-wire')}`;
  const list = () =>
    send(server.url, '/gateway/own.example/crmRestApi/resources/latest/accounts', { headers: { authorization } });
  const { items } = JSON.parse((await list()).body);
  // Links have to contain the name that the app called, not the local address at which the server
  // is listening.
  expect(items[0].links[0].href).toMatch(/^https:\/\/own\.example\/crmRestApi\//);
  // The pattern has no "/gateway/own.example", since the services see only the path after the
  // host. The fault affects one request by default, so the second `list` succeeds. The first must
  // fail as a broken connection, not as an error status, just as it would without a gateway.
  server.fail({ on: '* /crmRestApi/*', drop: 'before the work' });
  await expect(list()).rejects.toThrow();
  expect((await list()).status).toBe(200);
});

test('the log shows proxies that change host names, and hosts that are not listed', async () => {
  const { server, lines } = await start(() => {});
  // Simulates a proxy that replaced the Host header: the origin no longer equals the host, so the
  // app's own call is refused. The log line names both, which reveals the cause.
  await send(server.url, '/gateway/crm.example/', { headers: { host: '10.0.0.7', origin: 'https://app.example' } });
  await send(server.url, '/gateway/crm2.example/');
  expect(lines).toEqual([
    'gateway: refused a request from "https://app.example" that arrived for "10.0.0.7"',
    expect.stringMatching('refused a request for "crm2.example"; allowed hosts: .*crm.example'),
  ]);
});

test('requests and responses that are too large are ended', async () => {
  const { server, lines } = await start((_, response) => response.end('x'.repeat(200)), { maxSize: 100 });
  // Chunked, so no Content-Length announces the size, and the gateway notices it only while
  // counting.
  const large = { method: 'POST', headers: { 'transfer-encoding': 'chunked' }, body: 'x'.repeat(200) };
  expect((await send(server.url, '/gateway/crm.example/', large)).status).toBe(413);
  // The status is already set when the response exceeds the limit, so breaking the connection is
  // the only way left to report it. Only this case is logged; the upload has its 413.
  await expect(send(server.url, '/gateway/crm.example/')).rejects.toThrow();
  expect(lines).toEqual([expect.stringContaining('more than 100 bytes')]);
});

test('slow transfers may take as long as they need, but stalled ones are ended', async () => {
  // Only these two functions are simulated, so that data still travels over real sockets while the
  // test moves the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const host = new EventEmitter();
  const { server, lines } = await start((...call) => host.emit('call', ...call), { maxIdleTime: 60_000 });
  const sendSlowly = async (from: Writable, to: Readable) => {
    // Without this wait, the first part could be mistaken for the arrival of the next one.
    await once(to, 'data'); // the first part
    for (let part = 0; part < 4; part++) {
      const arrived = once(to, 'data');
      from.write('part');
      // The gateway restarts its timer when a part passes through, so the clock may move only
      // after the part has arrived. Four steps of 50 seconds take 200 in total, far more than the
      // 60 allowed, but no single pause reaches the limit.
      await arrived;
      vi.advanceTimersByTime(50_000);
    }
  };

  const called = once(host, 'call');
  const outgoing = request(`${server.url}/gateway/crm.example/`, { method: 'POST', agent: false });
  outgoing.write('begin');
  const [incoming, response] = await called;
  await sendSlowly(outgoing, incoming);
  // Listens before the host writes, so that the event can't be missed.
  const answered = once(outgoing, 'response');
  outgoing.end();
  response.write('begin');
  const [answer] = await answered;
  await sendSlowly(response, answer);

  const ended = once(answer, 'end');
  // The last part was followed by 50 seconds, so these 10 complete the 60 without a transfer.
  // `once` rejects when the stream emits an error, and it has to be listening before the clock
  // moves.
  vi.advanceTimersByTime(10_000);
  await expect(ended).rejects.toThrow('aborted');
  expect(lines).toEqual([expect.stringContaining('nothing was transferred for 60000 ms')]);
});
