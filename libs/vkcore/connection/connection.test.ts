/*
 * Exercises the connection layer end to end: handlers send requests through a simulated phone, and
 * the tests check what went out and what came back. Most tests call `start`, which boots a
 * runtime, stores crm.test as the signed-in server and hands back request handlers plus a list
 * that fills up as requests are sent. Session properties, the session-expired listener and the
 * feeds endpoint are set after `start`, because they belong to the running core. Pure functions
 * such as `parseServer`, `isAddressOf`, `handleFetchData` and `withoutSecrets` are checked with
 * tables and need no runtime.
 */
import type { HttpRequest, HttpResponse } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, test, vi } from 'vitest';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Action } from '../model/action.ts';
import { CoreSession } from '../model/coreSession.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { isAddressOf, parseServer } from './connection.ts';
import { ConnectionManager, ConnectionManagerFactory } from './connectionManager.ts';
import { DuplicateRequestCheckProvider } from './duplicateRequestCheckProvider.ts';
import { handleFetchData } from './exchange.ts';
import { setHalcyneEndpoint } from './halcyneEndpoint.ts';
import { sessionExpired } from './httpClient.ts';
import { nativeFetch } from './nativeFetch.ts';
import { RequestPayload, WrappedJsonPayload } from './requestPayload.ts';
import { withoutSecrets } from './requestTrace.ts';

/**
 * Not reset between tests. After a test that starts no runtime, `afterEach` ends the previous one
 * again, so `end` has to tolerate repeated calls.
 */
let runtime: Runtime | undefined;
afterEach(() => runtime?.end());

/** Starts a core whose requests are answered by `answer` and recorded in `requests`. */
async function start(answer: (request: HttpRequest) => Partial<HttpResponse> = () => ({})) {
  const phone = new SimulatedPhone();
  const requests: HttpRequest[] = [];
  // An `answer` that throws stands for a request that gets no answer. The request is recorded
  // first, so it counts even then.
  phone.http.answer((request) => {
    requests.push(request);
    return answer(request);
  });
  runtime = new Runtime(await phone.start()).start();
  // The host must be stored before the manager is created: `currentConnection` reads the session
  // at that moment, and the manager keeps the result for its handlers.
  WebStoreFactory.getSessionStore().set('host', 'crm.test');
  const manager = await ConnectionManagerFactory.getConnectionManager();
  return { phone, requests, handler: manager.getRequestHandler(), feeds: manager.getHalcyneRequestHandler() };
}

// An undefined port falls back to the parameter's default. In the second row, the URL parser
// lowercases the host, and the path is dropped. In the third, the port in the text, 9000, wins
// over the 443 that is passed in.
test.for([
  ['crm.test', undefined, 'crm.test', '443'],
  ['https://CRM.test/path', '8443', 'crm.test', '8443'],
  [' crm.test:9000 ', '443', 'crm.test', '9000'],
] as const)('parses "%s" with the default port %s as the server %s:%s', ([text, defaultPort, host, port]) => {
  expect(parseServer(text, defaultPort)).toEqual({ host, port });
});

test('doubles the timeout after each unanswered request, and resets it after a quick answer', async () => {
  const { phone, handler } = await start();
  const seconds: number[] = [];
  // Takes over from the answer set in `start`. The length is checked after the push, so requests
  // one to three hang forever and the fourth is answered at once.
  phone.http.answer(async ({ responseTimeout = 0 }) => {
    seconds.push(responseTimeout / 1000);
    return seconds.length < 4 ? new Promise(() => {}) : {};
  });
  // Faked only after `start`, so that the startup runs on real timers. The clock itself stays
  // real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (let tries = 0; tries < 5; tries++) {
    // The rejection arrives while the timers advance, before `pending` is awaited. Without a
    // handler attached here, it would count as unhandled.
    const pending = handler.invokePreAuthUrl('https://crm.test/').catch(() => {});
    await vi.advanceTimersByTimeAsync(60_000);
    await pending;
  }
  vi.useRealTimers();
  // The timeout starts at 15 seconds and doubles to 30 and 60, where it is capped. The fourth
  // request still runs with 60, and its quick answer brings the fifth back to 15.
  expect(seconds).toEqual([15, 30, 60, 60, 15]);
});

test('logs method and path of failed requests, but no parameters', async () => {
  const { handler } = await start(({ method }) => {
    if (method === 'POST') throw new Error('The line is dead');
    return { status: 404 };
  });
  const log = vi.spyOn(VKCoreLogger.getLogger(), 'error');
  // The name to look for is in the query here and in the body of the next request, so both ways of
  // leaking it are covered. A 404 is an answer and resolves, while the dead line rejects and needs
  // the catch.
  await handler.doFetch('https://crm.test/accounts?q=Brennan', 'GET');
  await handler.doFetch('https://crm.test/accounts', 'POST', { Name: 'Brennan' }).catch(() => {});
  const entries = log.mock.calls.flat().map(String);
  expect(entries).toContain('GET /accounts was answered with status 404');
  expect(entries).toContain('POST /accounts was not answered');
  expect(entries.join()).not.toContain('Brennan');
});

it('sends texts and payloads unchanged, and objects as JSON', async () => {
  const { handler, requests } = await start();
  const bodies = ['{"b":1}', { a: 1 }, new RequestPayload('held'), new WrappedJsonPayload({ a: 1 }), undefined];
  // The escaped `\${` keeps the placeholders literal, so the handler has to fill in host and port
  // itself. Awaiting each request keeps the recorded order equal to that of `bodies`.
  for (const body of bodies) await handler.doFetch(`https://\${host}:\${port}/x`, 'POST', body);
  // The wrapped payload is encoded twice: the inner object becomes a JSON string inside the outer
  // object. The plain text must not gain a second pair of quotes.
  expect(requests.map(({ data }) => data)).toEqual([
    '{"b":1}',
    '{"a":1}',
    'held',
    '{"payload":"{\\"a\\":1}"}',
    undefined,
  ]);
  expect(requests[1]).toMatchObject({
    url: 'https://crm.test:443/x',
    headers: { 'content-type': 'application/json' },
  });
});

// "no JSON" marks the rows that must throw, and it is also part of the expected message. A
// successful read has to yield JSON, whereas an error response may carry a page. After a write, a
// plain word is accepted, but markup or broken JSON still fails, even if it is labelled as plain
// text.
test.for([
  ['JSON', 200, 'application/json', { a: 1 }, { a: 1 }],
  ['a JSON string', 200, 'application/json', '{"a":1}', '{"a":1}'],
  ['nothing', 204, undefined, '', undefined],
  ['the page of an error response', 502, 'text/html', '<p>', '<p>'],
  ['a page instead of JSON', 200, 'text/html', '<p>', 'no JSON'],
  ['truncated JSON', 200, 'application/json', '{"a":', 'no JSON'],
  ['a word instead of JSON', 200, 'text/plain', 'OK', 'no JSON'],
  ['a word that confirms a write', 200, 'text/plain', 'OK', 'OK', true],
  ['a page that answers a write', 200, 'text/html', 'Welcome<p>', 'no JSON', true],
  ['truncated JSON after a write', 200, 'text/plain', '{"a":', 'no JSON', true],
] as const)('reads %s', ([, status, type, data, expected, isWrite]) => {
  const headers: Record<string, string> = type ? { 'content-type': type } : {};
  // The status text is left empty, so the expected "OK" or "ERROR" must be derived from the
  // status.
  const read = () => handleFetchData({ status, statusText: '', headers, data }, isWrite);
  if (expected === 'no JSON') expect(read).toThrow(expected);
  else expect(read()).toMatchObject({ ok: status < 300, statusText: status < 300 ? 'OK' : 'ERROR', data: expected });
});

it('adds the header that an upsert action defines as "name=value"', async () => {
  const { handler, requests } = await start();
  const target = { getURI: () => '', getPayload: () => ({}), setFwkVersion: () => {} };
  // Only the first form has exactly one equals sign between a name and a value. The other two must
  // not produce the header, and the action is still sent.
  for (const header of ['Upsert-Mode=true', 'Upsert-Mode', 'a=b=c']) {
    await handler.invokeAction(new Action({ name: 'upsert', header }, false, 'https://crm.test/x'), target);
  }
  expect(requests.map(({ headers }) => headers?.['upsert-mode'])).toEqual(['true', undefined, undefined]);
});

it('requests the definition again when the client has left its sandbox', async () => {
  const { handler, requests } = await start(({ url }) =>
    url.includes('appVersion=7')
      ? { status: 204, headers: { 'x-mobile-sandbox': 'blue' } }
      : { data: { applicationVersion: '9' } },
  );
  // The last argument, 1, is the version that the repeated request sends instead of 7.
  const get = (sandbox?: string) => handler.getAppDefinition('7', '>=2 & <3', 'vkm', sandbox, '1');
  // The 204 names the sandbox blue. It stands for a client in blue or in none, but a client in
  // green gets a second request, which the simulated server answers with a definition.
  expect(await get('blue')).toMatchObject({ status: 204 });
  expect(await get()).toMatchObject({ status: 204 });
  expect(await get('green')).toMatchObject({ status: 200, data: { applicationVersion: '9' } });
  const address = 'https://crm.test:443/mobileRestApi/definitions/vkm';
  // The ampersand in the version expression must be encoded, or it would start a new parameter.
  expect(requests.at(-1)?.url).toBe(`${address}?appVersion=1&versionCompatibilityExp=%3E%3D2%20%26%20%3C3`);
});

it('returns undefined for the definition when no answer arrives', async () => {
  const { handler } = await start(() => {
    throw new Error('No connection');
  });
  // The failure doesn't reject, so callers have to check for undefined.
  expect(await handler.getAppDefinition('7', '', 'vkm')).toBeUndefined();
});

it('sends credentials to the feeds service as soon as its endpoint is known', async () => {
  const { feeds, requests } = await start();
  CoreSession.current.properties = { authHeaders: { Authorization: 'Bearer 1' } };
  // The same `feeds` object works after the endpoint is set, so it must look the endpoint up on
  // each call rather than keep it from its creation.
  await expect(feeds.getHalcyneEndpoint()).rejects.toMatchObject({ errorCode: 'NO_HALCYNE_SERVICE_ERROR' });
  setHalcyneEndpoint('https://feeds.test/');
  const endpoint = await feeds.getHalcyneEndpoint();
  await feeds.invokeFeedsGet({ getUri: () => `${endpoint}/accounts` });
  // Matching against an array also compares the length: the rejected call above sent no request.
  // The trailing slash of the endpoint must not be doubled before `feedsApi`.
  expect(requests).toMatchObject([
    { url: 'https://feeds.test/feedsApi/accounts', headers: { authorization: 'Bearer 1', 'accept-language': 'en' } },
  ]);
});

it('sends credentials only to the signed-in server', async () => {
  const { handler, requests } = await start();
  CoreSession.current.properties = { authHeaders: { Authorization: 'Bearer 1' } };
  const ownAddress = 'https://crm.test/1';
  // Each address misses in its own way: a longer host that merely begins with the server's name,
  // another port, an unencrypted lookalike, and a matching host and port under another protocol.
  const otherAddresses = [
    'https://crm.test.evil.test/1',
    'https://crm.test:8443/1',
    'http://crm.test.evil.test/1',
    'ftp://crm.test:443/1',
  ];
  for (const address of [ownAddress, ...otherAddresses]) {
    const target = (uri: string) => ({ getURI: () => uri, getPayload: () => ({}), setFwkVersion: () => {} });
    await handler.downloadAttachment(address);
    // The foreign address comes from the action here and from the target in the next call, so both
    // sources are covered.
    await handler.invokeAction(new Action({ name: 'update', method: 'PATCH' }, true, address), target(ownAddress));
    await handler.invokeAction(new Action({ name: 'get' }, false, ownAddress), target(address));
    await handler.invokeCustomMethod(address, 'POST', undefined, {});
  }
  const credentials = requests.map(({ headers }) => headers?.authorization);
  // Four requests go to each address, the own one first: 4 with credentials, then 4 × 4 = 16
  // without. The foreign requests are still sent, only without the header.
  expect(credentials).toEqual([...Array(4).fill('Bearer 1'), ...Array(4 * otherAddresses.length).fill(undefined)]);
});

// Plain HTTP counts only for loopback hosts, and host and port must still match exactly. The URL
// parser keeps the brackets of `[::1]`, so the host compares equal on both sides.
test.for([
  ['http://localhost:8080/1', 'localhost:8080', true],
  ['http://localhost:8081/1', 'localhost:8080', false],
  ['http://localhost.evil.test:8080/1', 'localhost:8080', false],
  ['https://[::1]:8080/1', '[::1]:8080', true],
] as const)('%s is an address of %s: %s', ([address, server, isOwn]) => {
  expect(isAddressOf(parseServer(server), address)).toBe(isOwn);
});

// A plain HTTP link to the server's own host is moved to HTTPS and to the server's port, even if
// it names another, such as 8001. An address inside the query stays untouched. In the fourth row,
// crm.test is merely the user name and files.test the host, so the link is left alone, as is a
// loopback link.
test.for([
  ['http://crm.test/rest/1?q=http://a', 'crm.test:8443', 'https://crm.test:8443/rest/1?q=http://a'],
  ['HTTP://CRM.test:8001', 'crm.test', 'https://crm.test:443'],
  ['http://files.test/1', 'crm.test', 'http://files.test/1'],
  ['http://crm.test@files.test/1', 'crm.test', 'http://crm.test@files.test/1'],
  ['http://localhost:8080/1', 'localhost:8080', 'http://localhost:8080/1'],
] as const)('resolves the link %s on the server %s to %s', async ([link, server, requestedUrl]) => {
  const { requests } = await start();
  // Built directly rather than by the factory, so that each row can use its own server instead of
  // the stored crm.test.
  const manager = new ConnectionManager({ ...parseServer(server), authType: 0 });
  await manager.getRequestHandler().get(link);
  expect(requests[0]?.url).toBe(requestedUrl);
});

test.for([
  ['a sign-in page', 'GET', { data: '<form>', headers: { 'content-type': 'text/html' } }, 401],
  ['a sign-in page that answers a write', 'POST', { data: '<form>', headers: { 'content-type': 'text/html' } }, 401],
  ['a redirect that the browser blocks', 'GET', undefined, 401],
  // The server may have done the write before the session ended.
  ['a blocked redirect of a write', 'POST', undefined, 'NETWORK_UNKOWN_ERROR'],
] as const)('reports an expired session after %s', async ([, method, answer, outcome]) => {
  const { handler } = await start(({ redirect }) => {
    // A blocked redirect looks like a dead connection. Only a request that asks not to follow
    // redirects gets to see the 302 that reveals the ended session.
    if (redirect === 'manual') return { status: 302 };
    if (answer) return answer;
    throw new Error('Stopped by the content policy');
  });
  CoreSession.current.properties = { authHeaders: { Authorization: 'Bearer 1' } };
  const onEvent = vi.fn();
  runtime?.provide(sessionExpired, onEvent);
  const pending = handler.doFetch('https://crm.test/1', method, undefined, {});
  // Reduces both ways of settling to one value: the status if the request resolves, the error code
  // if it rejects.
  expect(
    await pending.then(
      ({ status }) => status,
      ({ errorCode }) => errorCode,
    ),
  ).toBe(outcome);
  // Holds for the blocked write too: its caller gets a network error, yet the expired session is
  // still reported, once.
  expect(onEvent).toHaveBeenCalledTimes(1);
});

it('does not report an expired session when another server refuses a request', async () => {
  const { handler } = await start(() => ({ status: 401 }));
  const onEvent = vi.fn();
  runtime?.provide(sessionExpired, onEvent);
  // Both hosts answer 401, but only crm.test is the signed-in server, so a single event is
  // expected.
  for (const host of ['files.test', 'crm.test']) await handler.get(`https://${host}/1`);
  expect(onEvent).toHaveBeenCalledTimes(1);
});

it('does not report an expired session for a request from before the last sign-in', async () => {
  const signIn = (token: string) => {
    CoreSession.current.properties = { authHeaders: { Authorization: token } };
  };
  const { handler } = await start(() => {
    // Runs while the request is in flight, so the 401 concerns the old token, Bearer 1. Reporting
    // it would end the session that has just begun.
    signIn('Bearer 2');
    return { status: 401 };
  });
  signIn('Bearer 1');
  const onEvent = vi.fn();
  runtime?.provide(sessionExpired, onEvent);
  await handler.get('https://crm.test/1');
  expect(onEvent).not.toHaveBeenCalled();
});

it('nativeFetch returns answers that read like those of fetch', async () => {
  await start(() => ({ status: 202, data: { items: [] } }));
  const answer = await nativeFetch('https://crm.test/config');
  // The answer above sets neither `ok` nor a content type; both must be filled in, from the status
  // and from the data being an object.
  expect(answer).toMatchObject({ ok: true, status: 202, headers: { 'content-type': 'application/json' } });
  expect(await answer.json()).toEqual({ items: [] });
});

it('lets simultaneous callers share one request, even if it fails', async () => {
  await start();
  const provider = DuplicateRequestCheckProvider.getInstance();
  const work = vi.fn(async () => 'described');
  const load = (key = 'describe_a') => provider.share(key, work);
  expect(await Promise.all([load(), load(), load('describe_b')])).toEqual(['described', 'described', 'described']);
  // Three callers but two keys, so the work runs twice.
  expect(work).toHaveBeenCalledTimes(2);

  // Throws before any promise exists. `share` must turn this into a rejection, or the callers
  // waiting for the key would hang.
  const fail = () => {
    throw new Error('At once');
  };
  // The second caller joins before the failure is delivered, so it is rejected as well, and its
  // own work isn't run.
  const failed = await Promise.allSettled([provider.share('describe_a', fail), load()]);
  expect(failed.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  // Settling frees the key, so a failure isn't remembered and the next caller starts anew.
  expect(await load()).toBe('described');
});

it('settles a shared request that ends after the runtime', async () => {
  await start();
  const provider = DuplicateRequestCheckProvider.getInstance();
  // Never settles by itself, so only the explicit call below can end the wait.
  const pending = provider.share('describe_a', () => new Promise(() => {}));
  runtime?.end();
  // Settling also writes to the log, which works here because the provider fetched its logger
  // while the runtime was alive.
  provider.resolveAndRemove('describe_a', 'described');
  expect(await pending).toBe('described');
});

// Only the secret's value is replaced, and its neighbours survive. The second row hides the
// password in JSON nested as a string, where the quotes are escaped. In the third, masking must
// stop at the ampersand, and `id` must not be mistaken for `id_token`.
test.for([
  ['{"user":"ann","accessToken":"a.b-c","n":1}', '{"user":"ann","accessToken":"***","n":1}'],
  ['{"payload":"{\\"password\\":\\"x y\\",\\"a\\":1}"}', '{"payload":"{\\"password\\":\\"***\\",\\"a\\":1}"}'],
  ['/relay?id=1&id_token=abc&x=2', '/relay?id=1&id_token=***&x=2'],
] as const)('masks the secrets in %s', ([text, logged]) => {
  expect(withoutSecrets(text)).toBe(logged);
});
