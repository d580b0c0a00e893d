/*
 * Exercises the request handler against a simulated server: record actions, plain reads,
 * downloads, pings and token relays. The tests separate three outcomes: an answer that is returned
 * even with an error status, a rejection that carries the answer, and a rejection without one.
 * Expired sessions are counted through a callback provided to the runtime, so the tests can tell
 * which requests report them. Faults are set just before the request they are meant for.
 */
import { expect, test } from 'vitest';
import { model, offline, requestTimeout, services, sessionExpired, util } from 'vkcore';
import { connect, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;

const accounts = 'https://crm.test/crmRestApi/resources/latest/accounts';
const account = `${accounts}/300100000000001`;

const target = (payload?: unknown) => ({ getURI: () => accounts, getPayload: () => payload, setFwkVersion: () => {} });
/**
 * The second argument is true for the address of a single record and false for the collection.
 */
const action = (name: string, method: string, url: string) => new model.Action({ name, method }, url !== accounts, url);

test('actions read, create, change and delete records', async () => {
  const { handler, server } = await connect();
  const list = await handler.invokeAction(action('get', 'GET', accounts), target(), signInHeaders);
  expect(list).toMatchObject({ ok: true, status: 200, data: { count: 25, hasMore: true } });

  const created = await handler.invokeAction(
    action('create', 'POST', accounts),
    target('{"OrganizationName":"Rook & Son"}'),
    signInHeaders,
  );
  expect(created).toMatchObject({ status: 201, data: { OrganizationName: 'Rook & Son' } });
  // Takes the first quoted server address in the created record, so that the update and the
  // deletion work on that record and leave the seed accounts alone.
  const href = /"(https:\/\/crm\.test\/[^"]+)"/.exec(JSON.stringify(created?.data))?.[1] ?? '';

  // The payload is an object here and was a JSON string for the creation; the server receives a
  // parsed body in this case too. The etag from the creation makes the update conditional on the
  // record being unchanged.
  const update = action('update', 'PATCH', href);
  await handler.invokeAction(update, target({ City: 'Cork' }), {
    ...signInHeaders,
    'If-Match': created?.headers.etag ?? '',
  });
  expect(server.requests.all.at(-1)).toMatchObject({ method: 'PATCH', body: { City: 'Cork' } });
  const deleted = await handler.invokeAction(action('delete', 'DELETE', href), target(), signInHeaders);
  expect(deleted).toMatchObject({ ok: true, status: 204, data: undefined });
  // An action named "merge" resolves to undefined instead of rejecting.
  expect(await handler.invokeAction(action('merge', 'POST', accounts), target(), signInHeaders)).toBeUndefined();
});

// For status 500 the message is composed of the code and the detail in the body. Status 406 has no
// body here, so its message is the standard status text.
test.for([
  ['a changed record', 412, 'VK-412', 'Somebody has changed the record since it was read'],
  ['a refused sign-in', 401, 'VK-401', 'Sign in with a valid name and password'],
  ['a failing server', 500, 'VK-500', 'Error Code: [CRM-7] - No cursor left'],
  ['an unusual status', 406, 'NETWORK_UNKOWN_ERROR', 'Not Acceptable'],
] as const)(
  '%s rejects an action with the matching error, and with the answer attached',
  async ([, status, errorCode, message]) => {
    const { handler, server } = await connect();
    if (status === 500) {
      const body = { 'o:errorDetails': [{ detail: 'No cursor left', 'o:errorCode': 'CRM-7' }] };
      server.fail({ on: 'PATCH *', status, body });
    }
    if (status === 406) server.fail({ on: 'PATCH *', status });
    // Two statuses come from the server's own checks: leaving out the sign-in headers gives 401,
    // and an outdated etag gives 412. The asterisk matches any version, so the other two cases get
    // as far as the prepared fault.
    const headers = status === 401 ? {} : { ...signInHeaders, 'if-match': status === 412 ? '"old"' : '*' };
    const change = handler.invokeAction(action('update', 'PATCH', account), target({ City: 'Cork' }), headers);
    await expect(change).rejects.toMatchObject({ errorCode, message, restResponse: { ok: false, status } });
  },
);

test('a request without a valid answer rejects, whatever the reason', async () => {
  const { handler, phone, runtime, server } = await connect();
  // In contrast to an error status, there is no answer to attach here.
  const networkError = { errorCode: 'NETWORK_UNKOWN_ERROR', restResponse: undefined };
  const get = () => handler.get(account, signInHeaders);

  // In the second case the server has done the work and only its answer is lost. The phone can't
  // tell the difference, so both give the same error.
  for (const drop of ['before the work', 'after the work'] as const) {
    server.fail({ on: 'GET *', drop });
    await expect(get()).rejects.toMatchObject(networkError);
  }
  server.fail({ on: 'GET *', malformed: true });
  await expect(get()).rejects.toMatchObject({ ...networkError, message: 'The answer is no JSON document' });

  // The timeout of 50 ms is well below the delay of 300 ms, so the request gives up first. It
  // stays in force for the rest of the test.
  runtime.provide(requestTimeout, 50);
  server.fail({ on: 'GET *', delay: 300 });
  await expect(get()).rejects.toMatchObject({ ...networkError, child: { code: 'timeout' } });

  phone.network.goOffline();
  await expect(get()).rejects.toMatchObject(networkError);
});

test('an expired session is reported, except by downloads, which retry once', async () => {
  const { handler, runtime, server } = await connect();
  let reportCount = 0;
  runtime.provide(sessionExpired, () => reportCount++);
  // A plain read resolves with the 401 instead of rejecting, and the missing session is reported
  // through the callback.
  expect(await handler.get(account, {})).toMatchObject({ ok: false, status: 401 });
  expect(reportCount).toBe(1);

  // Two faults cover the first attempt and its one retry. With a single fault the retry could
  // succeed.
  server.fail({ on: 'GET *', status: 401, times: 2 });
  const before = server.requests.all.length;
  await expect(handler.getAppSettings('vkm')).rejects.toMatchObject({ errorCode: 'VK-401' });
  expect(server.requests.all.length - before).toBe(2);
  // The count is still 1 from the plain read, so the download added no report.
  expect(reportCount).toBe(1);
});

test('a redirect to a sign-in page is reported as an expired session', async () => {
  const { handler, runtime } = await connect(undefined, ['sign-in-page']);
  let reportCount = 0;
  runtime.provide(sessionExpired, () => reportCount++);
  expect(await handler.get(account, {})).toMatchObject({ ok: false, status: 401 });
  expect(await handler.doFetchBlob(account, 'GET', undefined, {})).toMatchObject({ ok: false, status: 401 });
  // Both requests were answered with 401, but the blob download doesn't report it, so the count is
  // 1 and not 2.
  expect(reportCount).toBe(1);
});

test('a write that is redirected to a sign-in page stays pending', async () => {
  const { runtime, server } = await connect();
  let reportCount = 0;
  runtime.provide(sessionExpired, () => reportCount++);
  await signIn();
  const page = ['accounts', DETAIL_VIEW, ['default'], { PartyId: 300100000000001 }, undefined, 0, 1, remote] as const;
  const [row] = (await new services.DataManager().fetchObjects(...page)).getRows();
  if (!row) throw new Error('The account is missing');
  // Only the write is redirected, so no other request detects the end of the session.
  server.fail({ on: 'PATCH /crmRestApi/*', status: 302, headers: { location: '/sso/login?next=%2F' } });
  row.put('NextStep', 'Call');
  await new services.DataManager().commitRow(row);
  const queue = (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();
  // A try count of 0 shows that the redirect isn't held against the write, which stays queued for
  // the next sign-in. The session is reported once.
  expect([reportCount, await queue]).toMatchObject([1, [{ transactionStatus: 'pending', tryCount: 0 }]]);
});

test("a ping reads the server's version, and needs a network", async () => {
  const { handler, phone, server } = await connect();
  const ping = () => handler.isHostReachable(handler.getCrmRestApiUrl());
  expect(await ping()).toMatchObject({ ok: true });
  expect(await handler.getRESTFwkVersion()).toBe(9);
  server.fail({ on: 'GET *', status: 503, body: { title: 'Down' } });
  // The ping resolves although the server fails, and the body of the failure isn't passed on as
  // data.
  expect(await ping()).toMatchObject({ ok: false, status: 503, data: undefined });

  phone.network.goOffline();
  // Counted after the network is gone, so an unchanged number proves that both calls were refused
  // on the phone without sending anything.
  const requestCount = server.requests.all.length;
  const refused = { errorCode: 'NETWORK_OFFLINE', message: 'Network offline' };
  await expect(ping()).rejects.toMatchObject(refused);
  await expect(handler.refreshJWTToken('crm.test')).rejects.toMatchObject(refused);
  expect(server.requests.all.length).toBe(requestCount);
});

test('a token is relayed to a signed-in user, unless the sign-in page is returned instead', async () => {
  const { handler, server } = await connect();
  const relay = () => handler.refreshJWTToken('crm.test', '443', signInHeaders);
  expect(await relay()).toMatchObject({ ok: true, data: { access_token: expect.any(String) } });
  // The status is 200, so only the HTML content gives away that this isn't a token.
  server.fail({ on: 'GET *', status: 200, headers: { 'content-type': 'text/html' }, body: '<form>' });
  await expect(relay()).rejects.toMatchObject({ errorCode: 'SSO_COOKIE_EXPIRED' });
  server.fail({ on: 'GET *', drop: 'before the work' });
  await expect(relay()).rejects.toMatchObject({ errorCode: 'NETWORK_UNKOWN_ERROR' });
});
