/*
 * Runs `LoginService` with a real core on a simulated phone, whose HTTP answers the tests control.
 * Each test starts with a new phone and an empty `answers`, so requests fail until the test adds
 * an entry or installs its own handler. Tests then check what the service leaves behind: stored
 * preferences, headers, events and the number of times the user was asked for credentials.
 */
import { HttpError } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { model, type Runtime, services, startCore } from 'vkcore';
import { LoginService } from './loginService.ts';
import { buildOAuthProperties, readOAuthProperties, storeOAuthProperties } from './oAuthProperties.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
let answers: Record<string, unknown>;

beforeEach(async () => {
  phone = new SimulatedPhone();
  answers = {};
  // The last segment of the path selects the answer, whatever the host: a URL that ends in
  // `/restvklwauth` gets `answers.restvklwauth`. A test that calls `answer` again replaces this
  // handler.
  phone.http.answer(({ url }) => {
    const name = new URL(url).pathname.split('/').at(-1) ?? '';
    if (!(name in answers)) throw new HttpError('no-answer', 'No answer');
    return { data: answers[name] };
  });
  runtime = startCore(await phone.start());
});

afterEach(() => {
  runtime.end();
  phone.kill();
});

const preference = (key: string) => services.UserPreferencesProvider.getInstance().getPreference(key);
const oAuth = buildOAuthProperties('crm.test', { clientId: '1', clientSecret: 's', topologyUrl: 'https://id' });
const client = (APPId: string, ClientId: string) => ({ APPId, ClientId, ClientSecret: 's', TopologyURL: 'https://id' });

test("takes the OAuth properties of the app's first client, and stores the secret only in the keychain", async () => {
  // The foreign client comes first and the app's own ID appears twice, so the expected client '2'
  // shows both that clients are filtered by `APPId` and that the first match wins.
  answers.mobileAuthConfigurations = { items: [client('other', '1'), client('vkm', '2'), client('vkm', '3')] };
  const properties = await LoginService.getInstance().fetchOAuthProps('HTTP://Crm.Test/home');
  expect(properties).toEqual({
    tokenEndpoint: 'https://id/oauth2/v1/token',
    authorizationEndpoint: 'https://id/oauth2/v1/authorize',
    logoutURL: 'https://id/oauth2/v1/userlogout',
    clientId: '2',
    clientSecret: 's',
    scope: ['https://crm.test/vkmobile', 'offline_access'],
  });
  const stored = await preference('oAuthProps');
  // The stored preference lacks the secret, yet reading the properties back restores it, so it
  // must come from elsewhere on the phone.
  expect(stored).not.toContain('clientSecret');
  expect(await readOAuthProperties(stored)).toEqual(properties);
});

// The cases are a missing host, a server that answers but lists no client for this app, and a
// request that fails because `answers` is empty.
test.each([
  ['', {}, 'Invalid host'],
  ['crm.test', { mobileAuthConfigurations: { items: [client('other', '1')] } }, 'Could not find any oAuthProps'],
  ['crm.test', {}, 'Could not fetch oAuthProps'],
])('rejects if the host "%s" has no OAuth properties (server answers: %o)', async (host, serverAnswers, reason) => {
  Object.assign(answers, serverAnswers);
  // The rejection reason is a plain string, not an `Error`, so `toBe` can compare it directly.
  await expect(LoginService.getInstance().fetchOAuthProps(host)).rejects.toBe(reason);
});

test('asks for the password at each sign-in if the company forbids storing it', async () => {
  answers.restvklwauth = {};
  const remembered = { autoLogin_ui_preference_key: true, remember_credentials_ui_preference_key: true };
  const prompts: unknown[] = [];
  const signIn = () =>
    LoginService.getInstance().initiateBasicAuthFlow((challenge, { submit }) => {
      prompts.push(challenge.password_key);
      submit({ ...remembered, username_key: 'kim', password_key: 'secret' });
    }, 'crm.test');
  await signIn();
  await signIn();
  // Two sign-ins but one prompt: the phone remembered the password and answered the second
  // challenge itself.
  expect(prompts).toEqual(['']);
  const option = JSON.stringify({ value: 'N', hasChanged: false });
  // From here on storing is forbidden, though the phone still has the password from before. The
  // service must turn off automatic sign-in and blank the old password in the challenge.
  await services.UserPreferencesProvider.getInstance().setPreference('passwordProfileOption', option);
  await signIn();
  expect(prompts).toEqual(['', '']);
  // Lifting the ban doesn't bring the old password back. The sign-in during the ban made the phone
  // remember only the user name, so the user is asked once more.
  await services.UserPreferencesProvider.getInstance().setPreference('passwordProfileOption', '');
  await signIn();
  expect(prompts).toEqual(['', '', '']);
});

test('opens the database while the server checks the password', async () => {
  const openDatabase = vi.spyOn(runtime.platform.databases, 'open');
  phone.http.answer(async () => {
    // The server holds back its answer until the database is being opened. If `doLoginProcess`
    // opened it only after `login`, this wait would time out and the sign-in would fail.
    await vi.waitFor(() => expect(openDatabase).toHaveBeenCalled());
    return { data: {} };
  });
  await LoginService.getInstance().initiateBasicAuthFlow((challenge, { submit }) => {
    submit({ ...challenge, username_key: 'kim', password_key: 'secret' });
  }, 'crm.test');
});

test("keeps the company's sign-in options when the user's settings are deleted", async () => {
  const service = LoginService.getInstance();
  const saveOptions = () =>
    Promise.all([service.savePasswordProfileOption(), service.saveOAuthProfileOptionAndProps()]);
  const readOptions = async () => [await preference('passwordProfileOption'), await preference('oAuthProfileOption')];
  const ProfileOptions = 'QHS_SAVE_LOGIN_PASSWORD:No;VKM_ENABLE_OAUTH:Yes';
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions });
  await saveOptions();
  // 'No' and 'Yes' in the profile options are stored as 'N' and 'Y'.
  const expectedOptions = [JSON.stringify({ value: 'N', hasChanged: true }), 'Y'];
  expect(await readOptions()).toEqual(expectedOptions);
  await services.AppCacheManager.getInstance().flushAll();
  // This time there are no user settings to read the options from, so saving must leave the stored
  // values as they are.
  await saveOptions();
  expect(await readOptions()).toEqual(expectedOptions);
});

test('signs the user out even if the phone fails to delete the credentials', async () => {
  const page = document.createElement('div');
  // `logoutComplete` reaches the element with this ID, so the test has to provide one.
  page.id = 'globalBody';
  document.body.append(page);
  const events: string[] = [];
  page.addEventListener('logoutComplete', ({ type }) => events.push(type));
  const service = LoginService.getInstance();
  answers.restvklwauth = {};
  await service.initiateBasicAuthFlow(
    (_challenge, { submit }) => submit({ username_key: 'kim', password_key: 'secret' }),
    'crm.test',
  );
  expect([await preference('hasUserLoggedOut'), await preference('loggedInUserName')]).toEqual(['FALSE', 'kim']);

  phone.fail('keychain.remove', new Error('Locked'));
  // `logout` stores the logged-out state before it deletes anything, and reports the failed
  // deletion only at the end. That is why the preferences below have changed despite the
  // rejection.
  await expect(service.logout(true)).rejects.toThrow('Locked');
  page.remove();
  expect([await preference('hasUserLoggedOut'), await preference('loggedInUserName')]).toEqual(['TRUE', '']);
  // `callLogout` stays true because the deletion failed, which makes the next sign-in finish the
  // logout first.
  expect([events, await service.getHeaders(), service.callLogout]).toEqual([['logoutComplete'], {}, true]);
});

test('asks for credentials again after the user has signed in by PIN and signed out', async () => {
  answers.restvklwauth = {};
  const onChallenge = vi.fn();
  const signIn = () =>
    LoginService.getInstance().initiateBasicAuthFlow((challenge, { submit }) => {
      onChallenge();
      submit({ ...challenge, username_key: 'kim', password_key: 'secret' });
    }, 'crm.test');
  // A new core on the same phone: what the phone has stored survives, while fields of
  // `LoginService` such as `callLogout` start afresh.
  const restart = async () => {
    runtime.end();
    runtime = startCore(await phone.start());
  };
  await signIn();
  await restart();
  await signIn();
  expect(onChallenge).toHaveBeenCalledTimes(1);

  await restart();
  // Stands for a user let in by PIN. This manager has no flow, so its `logout` can't delete the
  // password that the phone remembers for basic authentication.
  LoginService.getInstance().createLocalAuthInstanceForOfflineLogin();
  await LoginService.getInstance().logout(true);
  // `callLogout` is lost here, so the next sign-in can't rely on it to know about the logout.
  await restart();
  await LoginService.getInstance().resetApp();
  await signIn();
  expect(onChallenge).toHaveBeenCalledTimes(2);
});

test("signs out immediately when the server doesn't answer", async () => {
  const page = document.createElement('div');
  page.id = 'globalBody';
  document.body.append(page);
  const service = LoginService.getInstance();
  await storeOAuthProperties(oAuth);
  // Plays both OAuth steps: the authorization request is redirected to the app with the same
  // `state` that it sent, and other requests receive an access token.
  phone.http.answer(({ url }) =>
    url.includes('/authorize')
      ? {
          status: 302,
          headers: { location: `vkm://?oAuth=true&code=1&state=${new URL(url).searchParams.get('state')}` },
        }
      : { data: { access_token: '1' } },
  );
  await service.initiateOAuthFlow(oAuth);
  // Leaves a usage entry that has not been sent when the user signs out.
  services.UsageStatisticsProvider.getInstance().logObjectUsage('accounts', 'list', model.UsageAction.READ);

  // From now on requests neither succeed nor fail, so a logout that waited for one before ending
  // access would hang.
  phone.http.answer(() => new Promise(() => {}));
  const loggedOut = new Promise((resolve) => page.addEventListener('logoutComplete', resolve));
  // Not awaited, because the promise also covers deleting the user's data. Only the event has to
  // come without the server.
  void service.logout(true);
  await loggedOut;
  page.remove();
  expect([await preference('hasUserLoggedOut'), await service.getHeaders()]).toEqual(['TRUE', {}]);
});

test('resetting the app deletes settings of the server, but not of the phone', async () => {
  const preferences = services.UserPreferencesProvider.getInstance();
  // `userenv` describes the server, so it is the one key missing from the result below.
  for (const key of ['eulaAccepted', 'isLocalAuthSetupDone', 'userenv']) await preferences.setPreference(key, 'kept');
  await LoginService.getInstance().resetApp();
  expect(await preferences.getPreferences(['eulaAccepted', 'isLocalAuthSetupDone', 'userenv'])).toEqual({
    eulaAccepted: 'kept',
    isLocalAuthSetupDone: 'kept',
  });
});

test("doesn't send the previous server's logs to another server", async () => {
  const usage = services.UsageStatisticsProvider.getInstance();
  usage.logObjectUsage('accounts', 'list', model.UsageAction.READ);
  // Shows that an entry is really waiting to be sent. Without this check, the last expectation
  // would also pass if nothing had been logged.
  await expect(usage.syncToServer()).rejects.toThrow();
  await LoginService.getInstance().resetApp();
  // No server answers uploads here, so resolving means that there was nothing to send.
  await expect(usage.syncToServer()).resolves.toBeUndefined();
});
