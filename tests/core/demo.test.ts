/*
 * Checks that a demo session and the user's own session keep their data apart on a simulated
 * phone. A demo data provider takes the place of the CRM server, while the helpers sign in,
 * restart the phone, and save or list accounts through the app's store. The tests then compare
 * what the app shows with the requests that the simulated server has recorded. Each test has to
 * sign in through start before it starts a demo, because the user's own settings and pending
 * writes are what the demo must not touch.
 */
import { createSeed } from 'crm-server';
import { applicationDefinition, appSettings } from 'definition';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { actions, offline, services, settlingTime, startCore, state, util, webstore } from 'vkcore';
import { createOffline } from './createOffline.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { store } = state;
const { DemoSessionManager } = offline;
const { Utility } = util;

const answer = (objectType: string, ...items: Record<string, unknown>[]) => ({
  urlDescrip: { url: `https://demo.invalid/${objectType}`, objectType },
  response: { items },
});

const provider: offline.DemoDataProvider = {
  getDefaultAppDefinition: async () => ({ ...applicationDefinition(), applicationVersion: 'demo' }),
  getAppSettings: async () => appSettings(),
  getDescribes: async () => [],
  getSavedSearch: async () => ({}),
  getUserSettings: async () => ({ UserName: 'visitor' }),
  getUserAccess: async () => ({ privileges: [] }),
  getUserPreferences: async () => new Map([['order', 'demo']]),
  // The unicorns are a record type that the app can't store, and a demo has to start in spite of
  // them. The date marks vary in case and offset so that the date test can tell which are
  // replaced: ##date+3## is, ##Date+8## stays as it is.
  getData: async () => [
    answer('unicorns', { Id: 1 }),
    answer('accounts', {
      PartyId: 1,
      OrganizationName: 'Showroom',
      NextStep: '##Date-7## ##Date## ##date+3## ##Date+8##',
    }),
  ],
  getLovs: async () => [],
};

afterEach(() => {
  // Runs after a failed test too, so that the fixed date of one test can't leak into the next.
  vi.useRealTimers();
});

const start = async () => {
  const signedIn = await connect(createSeed({ accounts: 10 }));
  await signIn();
  return signedIn;
};

/**
 * Starts the app again on the same phone, so it finds whatever the earlier run has stored. The new
 * runtime ends with the test.
 */
async function restart({ phone }: SignedInPhone): Promise<void> {
  const runtime = startCore(await phone.start());
  onTestFinished(() => runtime.end());
  await signIn();
}

async function listAccounts(attribute = 'OrganizationName'): Promise<readonly unknown[]> {
  await store.dispatch(actions.fetch('list', { objectName: 'accounts' }));
  return (store.getState().list.list?.data?.getRows() ?? []).map((row) => row.get(attribute));
}

async function save(OrganizationName: string): Promise<void> {
  const row = await store.dispatch(actions.fetchNewRow('form', { objectName: 'accounts' }));
  row.put('OrganizationName', OrganizationName);
  await store.dispatch(actions.commitRow('form', { objectName: 'accounts' }, row));
}

const createAccount = 'POST /crmRestApi/resources/latest/accounts';
const createdAccounts = ({ server }: SignedInPhone) => server.requests.to(createAccount).map(({ body }) => body);
const send = () => offline.PendingTransactionProcessor.getInstance().process();
const preferences = () => services.LocalStoreUserPreferencesProvider.getInstance();
const userName = () => services.UserSettingsProvider.getInstance().get('UserName');

test("a user's writes survive a demo and its restart, and writes of the demo never reach a server", async () => {
  const signedIn = await start();
  // This write is still waiting when the demo starts. It has to survive two demos and a restart,
  // and is sent at the end of the test.
  await createOffline('accounts', { OrganizationName: 'Real' });
  preferences().setPreference('order', 'own');
  const ownProvider = services.MetadataProviderFactory.getDefaultAppDefinitionProvider();

  await DemoSessionManager.init(provider);
  await save('Thrown away');
  // A second init starts the demo afresh: the list below has 'Shown' but no longer 'Thrown away'.
  expect(await DemoSessionManager.init(provider)).toBe(DemoSessionManager.getInstance());
  await save('Shown');
  await send();
  expect([await listAccounts(), preferences().getPreference('order')]).toEqual([['Shown', 'Showroom'], 'demo']);
  await Utility.exitDemoMode();
  expect(services.MetadataProviderFactory.getDefaultAppDefinitionProvider()).toBe(ownProvider);
  expect(store.getState().list).toEqual({});

  await DemoSessionManager.init(provider);
  await save('Kept');
  // The spy has to be in place before the restart, or requests made during startup would go
  // unnoticed.
  const sendSpy = vi.spyOn(signedIn.phone.http, 'send');
  await restart(signedIn);
  await send();
  expect([await listAccounts(), await userName()]).toEqual([['Kept', 'Showroom'], 'visitor']);
  expect(store.getState().common.isInDemoMode).toBe(true);
  expect(webstore.WebStoreFactory.getSessionStore().get('hasTraversed')).toBe('true');
  // The start of the user's own session may still be uploading its logs.
  expect(sendSpy.mock.calls.map(([, url]) => url).filter((url) => !url.includes('/logs/'))).toEqual([]);
  expect(createdAccounts(signedIn)).toEqual([]);

  await Utility.exitDemoMode();
  await signIn();
  expect([await userName(), preferences().getPreference('order')]).toEqual(['niamh.doyle', 'own']);
  expect(store.getState().common.isInDemoMode).toBe(false);
  // The match covers the whole array, so it also fails if 'Shown' or 'Kept' reaches the server
  // next to 'Real'.
  await expect.poll(() => send().then(() => createdAccounts(signedIn))).toMatchObject([{ OrganizationName: 'Real' }]);
  await expect.poll(() => listAccounts()).toContain('Ballymore Creamery');
  expect(await listAccounts()).not.toContain('Showroom');
});

test('a save that fails while a demo starts is sent after the demo', async () => {
  const signedIn = await start();
  const { server, runtime } = signedIn;
  runtime.provide(settlingTime, 0);
  // Together, the two faults keep the save under way while the demo starts and then lose it before
  // the server has stored anything.
  server.fail({ on: createAccount, delay: 300 });
  server.fail({ on: createAccount, drop: 'before the work' });
  const saving = save('Real');
  // Polls every 5 ms, because the demo has to start while the request is still open.
  await expect.poll(() => createdAccounts(signedIn), { interval: 5 }).toHaveLength(1);
  await DemoSessionManager.init(provider);
  await saving;
  expect(await listAccounts()).toEqual(['Showroom']);

  await Utility.exitDemoMode();
  await signIn();
  await expect.poll(() => send().then(() => server.requests.to(createAccount).at(-1)?.status)).toBe(201);
});

test('demo dates are relative to today, and records of unknown types are left out', async () => {
  await start();
  // Replaces just Date, so timers that the app waits for keep running. From 30 January, three days
  // ahead is 2 February, which also covers the change of month.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 30, 12) });
  await DemoSessionManager.init(provider);
  expect(await listAccounts('NextStep')).toEqual(['2027-01-23 2027-01-30 2027-02-02 ##Date+8##']);
});

test('a demo that fails to start leaves no data behind', async () => {
  await start();
  const failure = new Error('Not packaged');
  await expect(
    DemoSessionManager.init({ ...provider, getUserPreferences: () => Promise.reject(failure) }),
  ).rejects.toBe(failure);
  expect(webstore.WebStoreFactory.getLocalStore().get('in_demo_mode')).toBe('false');
  // The preferences fail after other demo data may have been stored, so the demo's user name
  // 'visitor' must be gone as well.
  expect([DemoSessionManager.getInstance(), await userName()]).toEqual([undefined, undefined]);
  expect(await services.MetadataProviderFactory.readAppDefinitionFromStore()).toBeUndefined();
});

test('a demo whose start was interrupted is removed at the next start', async () => {
  const signedIn = await start();
  await new Promise<void>((resolve) => {
    // The preferences never arrive, so init never finishes and can't be awaited. The outer promise
    // resolves as soon as init asks for them, which puts the restart in the middle of the demo's
    // start.
    void DemoSessionManager.init({ ...provider, getUserPreferences: () => new Promise(() => resolve()) });
  });
  await restart(signedIn);
  expect([Utility.isInDemoMode(), await userName()]).toEqual([false, 'niamh.doyle']);
});
