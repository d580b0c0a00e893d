/*
 * Runs the server over real HTTP and checks its answers, its request log and its shutdown. Nearly
 * all tests get their own server from `start`, filled with five accounts whose keys are 1 to 5, so
 * changes in one test can't reach another. Requests usually go through `call`, which adds valid
 * credentials and parses the answer. Tests that need other headers, an unparsed body or an
 * unfollowed redirect use `fetch` directly. The last test runs a server in a child process,
 * because it checks that the process can exit.
 */
import { execFile } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import { expect, onTestFinished, test } from 'vitest';
import type { FaultEffect } from './faults.ts';
import { type ServerOptions, startServer } from './index.ts';
import { basic, recordsPath, startForTest } from './server.testing.ts';

const accountsPath = `${recordsPath}/accounts`;
const start = (options?: ServerOptions) => startForTest(onTestFinished, options);

test('lists records in pages', async () => {
  const { call } = await start();
  // Joins the keys into one string, so that a page compares as a short pair. With a limit of 2 and
  // an offset of 3, accounts 4 and 5 remain: '45', and nothing follows. An offset beyond the end
  // gives an empty page, not an error.
  const page = async (query: string) => {
    const { status, body } = await call('GET', accountsPath + query);
    return status === 200
      ? [body.items.map((item: { PartyId: string }) => item.PartyId).join(''), body.hasMore]
      : status;
  };
  expect(await page('')).toEqual(['12345', false]);
  expect(await page('?limit=2')).toEqual(['12', true]);
  expect(await page('?limit=2&offset=3')).toEqual(['45', false]);
  expect(await page('?limit=2&offset=9')).toEqual(['', false]);
  expect(await page('?limit=-1')).toBe(400);
  // `fetch` unpacks the body by itself, so only the header shows that it was compressed.
  expect((await call('GET', accountsPath)).headers.get('content-encoding')).toBe('gzip');
});

test('creates, reads, changes and deletes a record, but only if the caller knows its current state', async () => {
  const { call, server } = await start();
  // Key 1 is already taken by a seeded account. The last check of this test shows that the new
  // record got another key and didn't replace that account.
  const created = await call('POST', accountsPath, { OrganizationName: 'New', PartyId: '1' });
  expect(created.status).toBe(201);
  const self = created.body.links[0];
  // The link is absolute, but `call` puts the server's URL in front of its path, so the URL is cut
  // off here.
  const path = self.href.slice(server.url.length);
  expect(path).toBe(`${accountsPath}/${created.body.PartyId}`);
  expect(created.headers.get('etag')).toBe(`"${self.properties.changeIndicator}"`);
  expect((await call('GET', path)).body).toEqual(created.body);

  // This state is current for the first change only. That change gives the record a new indicator,
  // so the second PATCH and the first DELETE get 412 and leave the city at Cork. Deleting works
  // with the ETag of the changed record.
  const known = { 'if-match': `"${self.properties.changeIndicator}"` };
  const changed = await call('PATCH', path, { City: 'Cork' }, known);
  expect(changed.body).toMatchObject({ OrganizationName: 'New', City: 'Cork' });
  expect((await call('PATCH', path, { City: 'Galway' }, known)).status).toBe(412);
  expect((await call('DELETE', path, undefined, known)).status).toBe(412);
  expect((await call('GET', path)).body.City).toBe('Cork');
  expect((await call('DELETE', path, undefined, { 'if-match': changed.headers.get('etag') ?? '' })).status).toBe(204);
  expect((await call('GET', path)).status).toBe(404);
  expect((await call('GET', `${accountsPath}/1`)).body.OrganizationName).toBe('A1');
});

test('servers share no data with each other, and leave their seed unchanged', async () => {
  // Both servers start from the same seed object. If one of them changed it in place, the other
  // would return the new name.
  const [one, other] = [await start(), await start()];
  await one.call('PATCH', `${accountsPath}/1`, { OrganizationName: 'Changed' });
  expect((await other.call('GET', `${accountsPath}/1`)).body.OrganizationName).toBe('A1');
});

test.each([
  ['no credentials', undefined, 401],
  ['the right password', basic('ann', 'pass:wörd'), 200],
  ['a wrong password', basic('ann', 'pass'), 401],
  ['a wrong name', basic('bob', ''), 401],
  ['another scheme', 'Bearer abc', 401],
])('only valid credentials are accepted: %s', async (_, authorization, status) => {
  const { server } = await start();
  const response = await fetch(server.url + accountsPath, { headers: authorization ? { authorization } : {} });
  expect(response.status).toBe(status);
  // Accepted requests may lack this header, so the default lets them pass.
  expect(response.headers.get('www-authenticate') ?? 'X-').toMatch(/^X-/); // "Basic" would open the browser's own dialog
  // The root of the resources answers without credentials.
  expect((await fetch(`${server.url}/crmRestApi/resources/latest`)).status).toBe(200);
});

test('rejects values that are nested too deeply to be returned', async () => {
  const { call, server } = await start();
  // Written as text, because `JSON.stringify` is recursive and could exhaust the stack at such a
  // depth before anything is sent.
  const body = `{"City":${'['.repeat(20_000)}${']'.repeat(20_000)}}`;
  const headers = { authorization: basic('ann', 'pass:wörd'), 'content-type': 'application/json' };
  expect((await fetch(`${server.url}${accountsPath}/1`, { method: 'PATCH', headers, body })).status).toBe(400);
  // The list would include the nested value if it had been stored, so this shows that the accounts
  // can still be returned.
  expect((await call('GET', accountsPath)).status).toBe(200);
});

// The last two addresses only look local. In one, localhost is a subdomain of another host; in the
// other, `localhost:1` is a user name and password before the @. Comparing just the beginning of
// the address would accept both.
test.each([
  ['vkm://?oAuth=true', 302],
  ['http://127.0.0.1:8080/signed-in.html?oAuth=true', 302],
  ['https://elsewhere.test/signed-in.html?oAuth=true', 400],
  ['http://localhost.elsewhere.test/signed-in.html?oAuth=true', 400],
  ['http://localhost:1@elsewhere.test/signed-in.html?oAuth=true', 400],
])('a sign-in that redirects to "%s" is answered with status %i', async (address, status) => {
  const { server } = await start();
  const query = new URLSearchParams({
    client_id: 'vkmobile',
    redirect_uri: address,
    code_challenge_method: 'S256',
    code_challenge: 'x',
  });
  // Without `manual`, `fetch` would follow the redirect and the 302 would not be visible here.
  const { status: actualStatus } = await fetch(`${server.url}/oauth2/v1/authorize?${query}`, { redirect: 'manual' });
  expect(actualStatus).toBe(status);
});

test('rejects invalid requests with a reason', async () => {
  const { call } = await start();
  for (const [method, path, body, status] of [
    ['GET', '/crmRestApi/nothing', undefined, 404],
    ['GET', '/crmRestApi/resources/latest/unknown', undefined, 404],
    ['PUT', accountsPath, {}, 405],
    ['POST', accountsPath, [], 400],
  ] as const) {
    const answer = await call(method, path, body);
    // The path is part of the comparison so that a failure shows which request caused it.
    expect([path, answer.status]).toEqual([path, status]);
    expect(answer.body['o:errorDetails'][0].detail).toMatch(/\w/);
  }
});

test('returns the URL of its feeds, relays tokens and accepts logs', async () => {
  const { server, call } = await start();
  const path = '/hlvnRestApi/resources/latest/TopologyRegistryEnterpriseApplicationEndpoints/CRV_SAAS_APP';
  expect((await call('GET', path)).body).toEqual({ ExternalEndpoint: server.url });
  expect((await call('GET', '/hlvnRestApi/tokenrelay')).body.access_token).toMatch(/./);
  expect((await call('POST', '/mobileRestApi/logs/usage', { records: [] })).status).toBe(204);
  expect((await call('POST', '/mobileRestApi/logs/usage', {})).status).toBe(400);
});

test('logs requests and their status, but no credentials', async () => {
  const { server, call } = await start();
  await call('POST', `${accountsPath}?a=1`, { City: 'Cork' });
  await call('GET', `${accountsPath}/77`);
  expect(server.requests.all).toMatchObject([
    { method: 'POST', path: accountsPath, query: { a: '1' }, body: { City: 'Cork' }, status: 201 },
    { method: 'GET', path: `${accountsPath}/77`, status: 404 },
  ]);
  // The pattern needs a key after the type, so it matches the GET but not the POST to the
  // collection.
  expect(server.requests.to('GET /crmRestApi/resources/latest/:type/:key')).toHaveLength(1);
  // Cuts off "Basic " (six characters), so that the encoded credentials are found even without
  // their scheme.
  expect(JSON.stringify(server.requests.all)).not.toContain(basic('ann', 'pass:wörd').slice(6));
  server.requests.clear();
  expect(server.requests.all).toEqual([]);
});

test.each<[name: string, trouble: FaultEffect, outcome: unknown, isCreated: boolean]>([
  ['an answer without processing', { status: 412, body: { a: 1 } }, 412, false],
  ['a broken connection before processing', { drop: 'before the work' }, 'TypeError', false],
  ['a broken connection after processing', { drop: 'after the work' }, 'TypeError', true],
  ['a malformed answer', { malformed: true }, 'SyntaxError', true],
  ['a delay', { delay: 60 }, 201, true],
])('tests can simulate %s', async (_, effect, outcome, isCreated) => {
  const { server, call } = await start();
  // Without `times`, the fault affects one request: the second POST below succeeds.
  server.fail({ on: 'POST /crmRestApi/resources/latest/:type', ...effect });
  const began = performance.now();
  expect(
    await call('POST', accountsPath, {}).then(
      ({ status }) => status,
      (error) => error.name,
    ),
  ).toBe(outcome);
  if ('delay' in effect) expect(performance.now() - began).toBeGreaterThan(55);
  // A sixth account shows that the work was done although the caller got no usable answer.
  expect((await call('GET', accountsPath)).body.count).toBe(isCreated ? 6 : 5);
  expect((await call('POST', accountsPath, {})).status).toBe(201);
  expect(server.requests.to(`POST ${accountsPath}`)).toHaveLength(2);
});

test('faults affect the requested number of requests, or last until they are removed', async () => {
  const { server, call } = await start({ faults: [{ on: `GET ${accountsPath}`, status: 500, times: 2 }] });
  // The requests run one after another, as each one uses up a fault's count: with `times: 2`, the
  // third succeeds.
  const statuses = async () => [
    (await call('GET', accountsPath)).status,
    (await call('GET', accountsPath)).status,
    (await call('GET', accountsPath)).status,
  ];
  expect(await statuses()).toEqual([500, 500, 200]);
  const stopFailing = server.fail({ on: '* /crmRestApi/*', status: 503, times: Number.POSITIVE_INFINITY });
  // Matches the same requests as the fault above, but doesn't alter their status. Removing the
  // other fault is enough to get 200 again.
  server.fail({ on: '* /crmRestApi/*', delay: 1 });
  expect(await statuses()).toEqual([503, 503, 503]);
  stopFailing();
  expect(await statuses()).toEqual([200, 200, 200]);
});

test('closing ends open connections and frees the port', async () => {
  const { server, call } = await start({ faults: [{ on: `POST ${accountsPath}`, delay: 60_000 }] });
  await call('GET', accountsPath);
  // The handler is attached at once, because closing rejects this request before it is awaited.
  const pendingRequest = call('POST', accountsPath, {}).catch((error: Error) => error.name);
  // Closing must not start until the POST has arrived; otherwise it would not be an open request
  // that gets cut.
  while (server.requests.all.length < 2) await wait(5);
  await Promise.all([server.close(), server.close()]);
  expect(await pendingRequest).toBe('TypeError');
  // Starting fails if the port is still in use.
  const next = await startServer({ port: Number(new URL(server.url).port) });
  await next.close();
});

test('nothing keeps the process alive after closing', async () => {
  // Both requests, one of them through the gateway, are held for 60 seconds when the server
  // closes. `execFile` waits for the process to exit and rejects after 10 seconds, so a timer or
  // connection that is left over fails the test.
  const script = `
    import { startServer } from './crm-server/index.ts';
    const server = await startServer({
      faults: [{ on: '* /*', delay: 60_000, times: 2 }],
      gateway: { hosts: { 'own.example': 'here' } },
    });
    const calls = ['', '/gateway/own.example'].map((path) => fetch(server.url + path + '/x').catch(() => 'cut'));
    while (server.requests.all.length < 2) await new Promise((done) => setTimeout(done, 5));
    await server.close();
    console.log(await Promise.all(calls));
  `;
  const args = ['--import', './scripts/ts.mjs', '--input-type=module', '--eval', script];
  // The parent of this folder, from which the relative paths in the script and its arguments are
  // resolved.
  const cwd = new URL('..', import.meta.url);
  const { stdout } = await promisify(execFile)(process.execPath, args, { cwd, timeout: 10_000 });
  expect(stdout).toBe("[ 'cut', 'cut' ]\n");
});
