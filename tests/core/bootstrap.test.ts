/*
 * Follows the app from its first sign-in through restarts, slow or missing connections and
 * sign-out. `connect` supplies a phone and a server; `restart` stops the running core and starts
 * another on the same phone, so only stored data carries over. `session` then reads the app's
 * state, while the server's list of requests shows what was downloaded. For the slow connection,
 * requests are held back in the phone's `http` object and released in groups.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { type Seed, sampleSeed } from 'crm-server';
import { applicationDefinition } from 'definition';
import { expect, onTestFinished, test } from 'vitest';
import { services, startCore, state, translation, util } from 'vkcore';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { Utility } = util;
/**
 * The tests expect this definition's version and types unless the seed brings its own.
 */
const packagedDefinition = applicationDefinition();

/**
 * Keeps the phone and server but replaces the running core. The `runtime` in the given object
 * still belongs to the old run, so callers should go on using only `phone` and `server`.
 */
async function restart({ phone, server }: SignedInPhone): Promise<void> {
  phone.kill();
  // Pending code of the old run must stop first, or it would continue in the next one.
  await nextTurn();
  // Counts made after a restart then cover the new run alone.
  server.requests.clear();
  const runtime = startCore(await phone.start());
  onTestFinished(() => runtime.end());
}

/** Requests for the definition, settings, texts and scripts. */
const downloads = ({ server }: SignedInPhone) => server.requests.to('GET /mobileRestApi/:document/:application');

/**
 * Asks for the current instances at each call, so it also works after a restart. Without a user or
 * definition, the fields are undefined instead of throwing.
 */
const session = () => ({
  user: services.UserSettingsProvider.getInstance().getLocalUserSettings()?.PartyName,
  version: services.MetadataProviderFactory.getCachedAppDefinition()?.applicationVersion,
  types: Utility.getTypeLibResourceNames().length,
  isOffline: Utility.isOffline(),
});

const sampleSession = {
  user: sampleSeed.users[0]?.settings?.PartyName,
  version: packagedDefinition.applicationVersion,
  types: packagedDefinition.typeLib.types.length,
};

// Three starts in a row: with a working server, with a server that answers 503 to everything, and
// without a network. The last two must show the same user, version and types as the first, but
// count as offline.
test('the user signs in, and can continue without a server after a restart', async () => {
  const signedIn = await connect();
  const { phone, server } = signedIn;
  await signIn();
  expect(session()).toEqual({ ...sampleSession, isOffline: false });
  expect(server.requests.all.every(({ status }) => status !== 404 && status !== 401)).toBe(true);
  const rights = services.AccessControlProvider.getInstance();
  expect([rights.hasAccess('accounts', 'create'), await Utility.isOfflineWriteEnabled()]).toEqual([true, true]);
  // The scripts load in the background, so their request may arrive later.
  await expect.poll(() => server.requests.to('GET /mobileRestApi/scripts/:id')).toHaveLength(1);

  await restart(signedIn);
  // The failure has no limit, so repeated attempts by the app can't get through either.
  const stopFailing = server.fail({ on: '* /*', status: 503, times: Number.POSITIVE_INFINITY });
  expect(await signIn()).toBe(true);
  expect(session()).toEqual({ ...sampleSession, isOffline: true });
  expect(downloads(signedIn)).toEqual([]);
  expect(await Utility.isOfflineReadEnabled()).toBe(true);

  await restart(signedIn);
  // The network is cut before the server recovers. In the opposite order, the app could reach a
  // working server in between.
  phone.network.goOffline();
  stopFailing();
  expect(await signIn()).toBe(true);
  expect([session(), downloads(signedIn)]).toEqual([{ ...sampleSession, isOffline: true }, []]);
  phone.network.goOnline();
});

test("a company's own definition and texts replace the packaged ones", async () => {
  const texts = { 'labels.accounts': 'Kunden' };
  const app: Seed['app'] = {
    ...sampleSeed.app,
    definition: { ...sampleSeed.app?.definition, applicationVersion: 'own' },
    translations: { version: '3', content: { de: texts } },
  };
  const signedIn = await connect({ ...sampleSeed, app });
  const { server } = signedIn;
  await signIn();
  expect(session().version).toBe('own');
  const translations = () => translation.TranslationMetaDataProvider.getInstance().fetchTranslationData();
  expect(await translations()).toEqual(texts);

  await restart(signedIn);
  await signIn();
  // Status 204 carries no content: the app asked once whether the definition had changed and keeps
  // its stored copy, so the version is still `own`. The texts aren't requested at all.
  expect(server.requests.to('GET /mobileRestApi/definitions/:id')).toMatchObject([{ status: 204 }]);
  expect(server.requests.to('GET /mobileRestApi/translations/:id')).toEqual([]);
  expect([session().version, await translations()]).toEqual(['own', texts]);
});

/**
 * Holds all requests. `pass` waits for requests to the given addresses, then sends all that are held. `open` stops
 * holding.
 */
function createSlowConnection({ runtime }: SignedInPhone) {
  const { http } = runtime.platform;
  const send = http.request.bind(http);
  // Maps the path of each held request to the function that lets it go. The query isn't part of
  // the key, and a second request to the same path replaces the first one's entry, so this suits
  // only requests with different paths.
  const heldRequests = new Map<string, () => void>();
  http.request = async (request) => {
    await new Promise<void>((pass) => heldRequests.set(new URL(request.url).pathname, pass));
    return send(request);
  };
  const pass = async (...addresses: string[]) => {
    // Nothing is sent until all the given addresses are held together. If one of these requests
    // needed another's answer, it would never appear and the poll would fail. Other held requests
    // are allowed, and are released as well.
    await expect.poll(() => [...heldRequests.keys()]).toEqual(expect.arrayContaining(addresses));
    for (const each of heldRequests.values()) each();
    heldRequests.clear();
  };
  // Affects new requests only. Those already held stay held, so `pass` has to come first.
  const open = () => {
    http.request = send;
  };
  return { pass, open };
}

test('on a slow connection, the first sign-in needs few round trips, and requests nothing twice', async () => {
  const texts = { 'labels.accounts': 'Kunden' };
  const translations = { version: '3', content: { de: texts } };
  const signedIn = await connect({ ...sampleSeed, app: { ...sampleSeed.app, translations } });
  const { applicationId } = packagedDefinition;
  const connection = createSlowConnection(signedIn);
  // Not awaited yet, because the sign-in can't finish while its requests are held.
  const starting = signIn();
  await connection.pass(
    '/crmRestApi/resources/latest',
    '/mobileRestApi/userSettings',
    `/mobileRestApi/definitions/${applicationId}`,
    `/mobileRestApi/settings/${applicationId}`,
  );
  // These requests may depend on answers from the first group, but not on each other. Together,
  // the two groups limit the sign-in to two round trips before the connection opens.
  await connection.pass(
    '/mobileRestApi/userAccess',
    `/mobileRestApi/translations/${applicationId}`,
    '/searchApi/entities',
  );
  connection.open();
  expect(await starting).toBe(true);
  expect(await translation.TranslationMetaDataProvider.getInstance().fetchTranslationData()).toEqual(texts);
  expect(await services.ElasticEntityHandler.getInstance().getAllResourceNames()).toContain('accounts');
  const requests = signedIn.server.requests.all.map(({ path }) => path);
  // Keeps each path that also occurs earlier. In `/a`, `/b`, `/a`, the last has index 2 but is
  // first found at 0, so it is reported.
  expect(requests.filter((path, index) => requests.indexOf(path) !== index)).toEqual([]);
});

test("signing out removes all of the user's data except preferences", async () => {
  const { phone, server } = await connect();
  await signIn();
  const preferences = services.UserPreferencesProvider.getInstance();
  // Set before signing out, to prove below that preferences survive while the user's settings
  // don't.
  await preferences.setPreference('hasUserLoggedOut', 'FALSE');
  await Utility.syncAndFlushAll();
  // The start also uploads this log, so there may be several requests.
  expect(server.requests.to('POST /mobileRestApi/logs/performance')).not.toEqual([]);
  expect(session().user).toBeUndefined();
  expect(await preferences.getPreference('hasUserLoggedOut')).toBe('FALSE');

  phone.network.goOffline();
  // An offline sign-in works while the phone still has the user's settings, as the first test
  // shows. Its failure here proves that they were removed.
  await expect(signIn()).rejects.toMatchObject({ errorCode: 'BOOTSTRAP_USER_SETTINGS_ERROR' });
  phone.network.goOnline();
  await signIn();
  expect(state.store.getState().common.user?.userName).toBe(sampleSeed.users[0]?.name);
});
