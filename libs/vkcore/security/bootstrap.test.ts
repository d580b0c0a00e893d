import { afterEach, expect, test, vi } from 'vitest';
import { RESTVersionProvider } from '../connection/restVersionProvider.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import { finishWrites, localRecords, traverseResources } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { sampleDefinition, sampleProperties, useCore } from '../definition/server.testing.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { isFresh, setTraversalTime } from '../priming/primingTimes.ts';
import { passTime } from '../runtime/wait.ts';
import { store } from '../state/store.ts';
import { UserPreferencesProvider } from '../stores/userPreferencesProvider.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { AuthenticationManager } from './authenticationManager.ts';

const core = useCore({ locale: 'de_AT' });

afterEach(() => vi.useRealTimers());

const bootstrap = (properties = {}) =>
  AuthenticationManager.getInstance().bootstrap({ ...sampleProperties(), ...properties });

async function restart(): Promise<void> {
  core.runtime.end();
  await core.restart();
  core.phone.requestedNames = [];
}

const readSession = (key: string) => WebStoreFactory.getSessionStore().get(key);
const readLocal = (key: string) => WebStoreFactory.getLocalStore().get(key);

test('a start puts the user and the application definition into the store', async () => {
  expect(await bootstrap({ clientVersion: '3.1', sslEnabled: false })).toBe(true);
  expect(core.phone.requestedNames.slice(0, 5)).toEqual([
    'latest',
    'userSettings',
    'definitions',
    'settings',
    'userAccess',
  ]);
  expect(store.getState().common).toMatchObject({
    isOffline: false,
    isServerReachable: true,
    user: { userName: 'Kim.Weber' },
    authStatus: { isUserAuthenticated: true },
    app: { applicationVersion: 'new', clientVersion: '3.1' },
  });
  expect([readSession('host'), readSession('port'), readSession('sslEnabled'), readSession('ssoEnabled')]).toEqual([
    'crm.test',
    '443',
    false,
    '',
  ]);
  expect(readLocal('userLocale')).toBe('de-AT');
});

test('starts without a connection if the stored definition allows reading offline', async () => {
  await bootstrap();
  await restart();
  for (const name of Object.keys(core.phone.answers)) core.phone.answers[name] = new Error('The connection is lost');
  expect(await bootstrap()).toBe(true);
  expect(core.phone.requestedNames).not.toContain('definitions');
  expect(store.getState().common).toMatchObject({ isOffline: true, isServerReachable: false });
  expect(MetadataProviderFactory.getCachedAppDefinition()?.applicationVersion).toBe('new');

  core.phone.answers.latest = { data: {} };
  expect(await AuthenticationManager.getInstance().retryBootstrap()).toBe(true);
  expect(store.getState().common.isOffline).toBe(false);
});

test.each([
  ['it asks for credentials', 401, false],
  ['it redirects to a sign-in page', 302, false],
  ['a gateway answers with an error', 502, true],
])('a start finds out whether the server can be reached: %s', async (_, status, isOffline) => {
  await bootstrap();
  core.phone.answers.latest = { status };
  await bootstrap();
  expect([DeviceInfoProvider.getInstance().isOffline(), store.getState().common.isOffline]).toEqual([
    isOffline,
    isOffline,
  ]);
});

test('reads the version of a server that answers only signed-in users', async () => {
  const { http } = core.runtime.platform;
  const send = http.request.bind(http);
  vi.spyOn(http, 'request').mockImplementation((request) => {
    const isUser = request.headers?.authorization !== undefined;
    core.phone.answers.latest = isUser ? { data: {}, headers: { 'x-rest-framework-version': '9' } } : { status: 401 };
    return send(request);
  });
  await bootstrap({ authHeaders: { Authorization: 'kim' } });
  await expect.poll(() => RESTVersionProvider.getInstance().getRESTFwkVersion()).toBe(9);
});

test.for<[string, (endPauses: (() => void)[]) => unknown]>([
  ['after a while', async (endPauses) => (await vi.waitUntil(() => endPauses.pop(), 20_000))()],
  [
    'on another network',
    () => core.phone.network.goOnline(core.phone.network.state.type === 'wifi' ? 'cellular' : 'wifi'),
  ],
])('a server that was silent at the start is found %s, and the session continues', async ([, triggerRetry]) => {
  await bootstrap();
  await restart();
  const endPauses: (() => void)[] = [];
  core.runtime.provide(passTime, () => new Promise((end) => endPauses.push(end)));
  core.phone.answers.latest = { status: 503 };
  await bootstrap();
  WebStoreFactory.getSessionStore().set('ofTheApp', 'kept');
  await triggerRetry(endPauses);
  await expect.poll(() => core.phone.requestedNames.filter((name) => name === 'latest')).toHaveLength(2);
  expect(DeviceInfoProvider.getInstance().isOffline()).toBe(true);

  core.phone.answers.latest = { data: {} };
  await triggerRetry(endPauses);
  await expect.poll(() => store.getState().common).toMatchObject({ isOffline: false, isServerReachable: true });
  expect([DeviceInfoProvider.getInstance().isOffline(), readSession('ofTheApp')]).toEqual([false, 'kept']);
});

test('a runtime that ends while it waits for the server does not switch the next one to offline mode', async () => {
  await bootstrap();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const pending = new Promise<void>((resolve) =>
    core.phone.http.answer(({ url }) => {
      if (url.endsWith('/latest')) resolve();
      return new Promise(() => {});
    }),
  );
  void bootstrap();
  await pending;
  await restart();
  const isReadable = AuthenticationManager.getInstance().isOfflineReadEnabledFromCachedAppDef;
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await isReadable(), DeviceInfoProvider.getInstance().isOffline()]).toEqual([true, false]);
});

/** Holds back all answers of the server until the returned function is called. */
function holdAnswers(): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  core.phone.http.answer(async ({ url }) => {
    await released;
    const answer = Object.entries(core.phone.answers).find(([name]) => url.includes(`/${name}`))?.[1] ?? {
      status: 404,
    };
    if (answer instanceof Error) throw answer;
    return answer;
  });
  return release;
}

test('a session starts with the stored data, and then gets updates from the server', async () => {
  await bootstrap();
  await restart();
  core.phone.answers.definitions = { data: sampleDefinition('newer') };
  const release = holdAnswers();
  const manager = AuthenticationManager.getInstance();
  expect(await bootstrap({ startsFromDevice: true })).toBe(true);
  const version = () => store.getState().common.app?.applicationVersion;
  expect([version(), store.getState().common.user?.userName]).toEqual(['new', 'Kim.Weber']);
  release();
  await manager.upToDate;
  expect([version(), MetadataProviderFactory.getCachedAppDefinition()?.applicationVersion]).toEqual(['newer', 'newer']);
});

test('a session does not start with the stored data of another user', async () => {
  await bootstrap();
  await restart();
  core.phone.answers.userSettings = { data: { UserName: 'Lea.Roth' } };
  const release = holdAnswers();
  const starting = bootstrap({ userName: 'lea.roth', startsFromDevice: true });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(store.getState().common.user).toBeUndefined();
  release();
  await starting;
  expect(store.getState().common.user?.userName).toBe('Lea.Roth');
});

test('a first start fails when the server is silent, and the next one succeeds', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const release = holdAnswers();
  const starting = bootstrap({ startsFromDevice: true });
  const expectedFailure = expect(starting).rejects.toMatchObject({ errorCode: 'BOOTSTRAP_USER_SETTINGS_ERROR' });
  await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(1));
  await vi.advanceTimersByTimeAsync(20_000);
  await expectedFailure;
  release();
  expect(await bootstrap()).toBe(true);
});

test.each([
  ['refused', { status: 503 }],
  ['lost', new Error('The connection is lost')],
])('requests the definition again if the first request for it is %s', async (_, failure) => {
  const { definitions = {}, ...others } = core.phone.answers;
  const outcomes = [failure, definitions];
  let answerUser = () => {};
  const userAnswer = new Promise<void>((resolve) => {
    answerUser = resolve;
  });
  core.phone.http.answer(async ({ url }) => {
    if (url.endsWith('/userSettings')) await userAnswer;
    const isDefinition = url.includes('/definitions/');
    const answer = isDefinition
      ? outcomes.shift()
      : Object.entries(others).find(([name]) => url.includes(`/${name}`))?.[1];
    if (isDefinition) setTimeout(answerUser);
    if (answer instanceof Error) throw answer;
    return answer ?? { status: 404 };
  });
  await bootstrap();
  expect([MetadataProviderFactory.getCachedAppDefinition()?.applicationVersion, outcomes]).toEqual(['new', []]);
});

test('a start fails if the server answers with an error, but not if the connection is lost', async () => {
  await bootstrap();
  core.phone.answers.userSettings = { status: 403 };
  await expect(bootstrap()).rejects.toMatchObject({ errorCode: 'VK-403', restResponse: { status: 403 } });
  core.phone.answers.userSettings = new Error('The connection is lost');
  expect(await bootstrap()).toBe(true);
});

test('refreshes the token on the server that was stored at the sign-in', async () => {
  const refresh = () => AuthenticationManager.getInstance().refreshJWTToken();
  await expect(refresh()).rejects.toMatchObject({ errorCode: 'USER_ENV_NOT_AVAILABLE' });
  const server = JSON.stringify({ hostUrl: 'https://other.test', hostSSO: true });
  await UserPreferencesProvider.getInstance().setPreference('userenv', server);
  core.phone.answers.tokenrelay = { data: { access_token: '1' } };
  expect(await refresh()).toMatchObject({ data: { access_token: '1' } });
});

test.each([
  ['userSettings', 'BOOTSTRAP_USER_SETTINGS_ERROR'],
  ['userAccess', 'BOOTSTRAP_USER_ACCESS_ERROR'],
])('the first start fails without %s', async (name, errorCode) => {
  core.phone.answers[name] = { status: 204 };
  await expect(bootstrap()).rejects.toMatchObject({ errorCode });
});

test('the stored data belongs to the first user even if their start fails halfway', async () => {
  core.phone.answers.userAccess = { status: 204 };
  await expect(bootstrap()).rejects.toThrow();
  expect(AppCacheManager.getInstance().getCacheOwner()).toBe('kim.weber@crm.test');
});

/** Records the calls of the start's hooks. */
function recordHookCalls() {
  const events: unknown[] = [];
  core.runtime.provide(localRecords, {
    ...localRecords.fallback,
    flush: async (owner) => void events.push(['flush', owner]),
    flushTexts: async () => void events.push('flush texts'),
    clearTypes: async (types) => void events.push(['clear', types]),
  });
  core.runtime.provide(traverseResources, async (types) => void events.push(['read', types]));
  return events;
}

test("the next user sees none of the previous user's data, and can't open it offline", async () => {
  await bootstrap();
  await UserPreferencesProvider.getInstance().setPreference('hasUserLoggedOut', 'TRUE');
  const events = recordHookCalls();
  expect(await bootstrap()).toBe(true);
  expect(events).toEqual([]);

  core.phone.network.goOffline();
  const error = { errorCode: 'BOOTSTRAP_USER_SETTINGS_ERROR' };
  await expect(bootstrap({ userName: 'lea.roth' })).rejects.toMatchObject(error);

  core.phone.network.goOnline();
  core.phone.answers.userSettings = { data: { UserName: 'Lea.Roth' } };
  expect(await bootstrap({ userName: 'lea.roth' })).toBe(true);
  expect(events).toEqual([['flush', 'kim.weber@crm.test']]);
  expect(AppCacheManager.getInstance().getCacheOwner()).toBe('lea.roth@crm.test');
  expect(UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName).toBe('Lea.Roth');
  expect(await UserPreferencesProvider.getInstance().getPreference('hasUserLoggedOut')).toBe('TRUE');
});

test.each([
  ['kim.weber', []],
  ['lea.roth', ['kim']],
  ['', ['kim']],
])('when "%s" signs in after kim.weber, pending writes are sent with the credentials %j', async (userName, senders) => {
  await bootstrap({ authHeaders: { Authorization: 'kim' } });
  const sent: unknown[] = [];
  const getAuthHeaders = () => AuthenticationManager.getInstance().getVKCoreProperties()?.authHeaders;
  core.runtime.provide(finishWrites, async () => void sent.push(getAuthHeaders()?.Authorization));
  await bootstrap({ userName, authHeaders: { Authorization: 'next' } });
  expect(sent).toEqual(senders);
});

test('downloads records again if a new definition has changed their types', async () => {
  await bootstrap();
  const events = recordHookCalls();
  const definition = sampleDefinition('newer');
  const types = definition.typeLib.types.flatMap(({ type }) => [
    { type: { ...type, label: 'Chances', ignoreSmartAccess: true } },
    { type: { ...type, resourceName: 'visits' } },
  ]);
  core.phone.answers.definitions = { data: { ...definition, typeLib: { ...definition.typeLib, types } } };
  await bootstrap();
  expect(events).toEqual([['read', ['deals', 'visits']]]);
  core.phone.answers.definitions = { data: sampleDefinition('newest') };
  await bootstrap();
  expect(events.slice(1)).toEqual([
    ['clear', ['visits']],
    ['read', ['deals']],
  ]);
});

test.each([
  ['fr_CA', undefined, 'fr-CA', true],
  ['null', 'en', 'en', true],
  ['null', 'null', 'de-AT', false],
  ['de_AT', undefined, 'de-AT', false],
])(
  'with the language %s from the app and %s from the company, the language is %s',
  async (app, company, tag, isFlushed) => {
    await bootstrap();
    setTraversalTime('deals');
    const events = recordHookCalls();
    const ProfileOptions = `QHM_VKMOBILE_FORCE_LANGUAGE:${company}`;
    core.phone.answers.userSettings = { data: { UserName: 'Kim.Weber', ...(company && { ProfileOptions }) } };
    await bootstrap({ channelLanguage: app });
    expect(readLocal('userLocale')).toBe(tag);
    expect(events).toEqual(isFlushed ? ['flush texts'] : []);
    // Offline lists work only after their records have been read in the new language.
    expect(isFresh('deals')).toBe(!isFlushed);
  },
);

test('without a connection, the language and its texts stay until the next start online', async () => {
  await bootstrap();
  const events = recordHookCalls();
  core.phone.network.goOffline();
  await bootstrap({ channelLanguage: 'ar' });
  expect([readLocal('userLocale'), events]).toEqual(['de-AT', []]);
  core.phone.network.goOnline();
  await bootstrap({ channelLanguage: 'ar' });
  expect([readLocal('userLocale'), events]).toEqual(['ar', ['flush texts']]);
});
