/*
 * Checks over HTTP how a test server hands out the app's definition, settings, scripts and texts,
 * and the rights of the signed-in user. Definition, scripts and texts have versions: a client
 * sends the one it holds and gets 204 while that is current. Publishing through the server object
 * between requests changes what the same paths answer.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createSeed } from '../sampleSeed.ts';
import { startForTest } from '../server.testing.ts';

const seed = createSeed({ accounts: 0 });
const application = String(seed.app?.definition?.applicationId);
const service = '/mobileRestApi';

test('clients get only new versions of the definition, and only if they support it', async () => {
  const { call, server } = await startForTest(onTestFinished, { seed });
  const request = (version: string, expression = '24.*') =>
    call('GET', `${service}/definitions/${application}?appVersion=${version}&versionCompatibilityExp=${expression}`);
  const first = await request('');
  expect(first).toMatchObject({ status: 200, body: { applicationId: application } });
  expect(first.headers.get('x-mobile-sandbox')).toBeNull();
  expect((await request(first.body.applicationVersion)).status).toBe(204);

  // The server looks up the client's expression in this list as plain text, not as a pattern, so a
  // client has to send exactly 24.* to be served.
  server.publish({ definition: { ...first.body, applicationVersion: '2' }, usableBy: ['24.*'], sandbox: 'trial' });
  expect((await request(first.body.applicationVersion)).body.applicationVersion).toBe('2');
  const current = await request('2');
  // A client that is up to date gets no body but still gets the headers, so it learns about the
  // sandbox.
  expect([current.status, current.headers.get('x-mobile-sandbox')]).toEqual([204, 'trial']);
  expect((await request('', '23.*')).status).toBe(418);
  // The application is checked before the supported versions: this request sends no expression,
  // and yet the answer is 404, not 418.
  expect((await call('GET', `${service}/definitions/other`)).status).toBe(404);
});

test('clients get settings, scripts and texts if the company has any', async () => {
  const { call, server } = await startForTest(onTestFinished, { seed: { ...seed, app: {} } });
  const paths = ['settings/sales', 'scripts/sales?version=', 'translations/sales?version=&type=bot&language=de'];
  const load = () => Promise.all(paths.map((path) => call('GET', `${service}/${path}`)));
  expect((await load()).map(({ status }) => status)).toEqual([204, 204, 204]);

  const definition = { applicationId: application, applicationVersion: '1' };
  const scripts = { version: 's1', content: { scripts: [] } };
  const botTranslations = { version: 'b1', content: { de: { 'labels.hello': 'Moin' } } };
  server.publish({ definition, settings: { offline: {} }, scripts, botTranslations });
  // Promise.all keeps the order of the paths, so each body stands at the position of its path.
  expect((await load()).map(({ body }) => body)).toEqual([
    { offline: {} },
    { scripts: [] },
    { 'labels.hello': 'Moin' },
  ]);
  // Version 1 is current, so this answer has no body, and the versions of scripts and texts must
  // come from its headers.
  const { headers } = await call('GET', `${service}/definitions/${application}?appVersion=1`);
  expect([headers.get('x-mobile-script-version'), headers.get('x-mobile-bot-translation-version')]).toEqual([
    's1',
    'b1',
  ]);
  expect((await call('GET', `${service}/scripts/sales?version=s1`)).status).toBe(204);
  expect((await call('GET', `${service}/translations/sales?version=b1&type=bot&language=de`)).status).toBe(204);
});

test('users get their own settings and rights', async () => {
  const { call } = await startForTest(onTestFinished, { seed });
  expect((await call('GET', `${service}/userSettings`)).body).toMatchObject({
    UserName: 'niamh.doyle',
    PartyName: 'Niamh Doyle',
  });
  const privilegeFilter = ['accounts.create', 'products.get', 'products.create'];
  const access = await call('POST', `${service}/userAccess`, { filterMask: ['privilege'], privilegeFilter });
  // The user lacks products.create, which is left out of the answer without an error.
  expect(access.body).toEqual({ privileges: ['accounts.create', 'products.get'] });
  expect((await call('GET', `${service}/userInfo`)).body.permissions).toHaveLength(1);
  expect((await call('GET', `${service}/namedRoutes`)).status).toBe(200);
});
