/*
 * Plays through a session that the server no longer accepts, with a simulated phone, the real
 * dialog and a server whose answers each test controls. The tests call
 * handleAuthenticationException() directly or send a request that is refused, then act as the user
 * and check headers, dialogs and navigation. The hook before each test stores a basic sign-in with
 * an old password. Tests that need a device or single sign-on end that runtime and start their
 * own.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { connection, model, type Runtime, security, services, startCore, webstore } from 'vkcore';
import { VkRouter } from '../shell/router.ts';
import { basicCredentials } from './basicCredentials.ts';
import { LoginService } from './loginService.ts';

const phone = new SimulatedPhone({ platform: 'web' });
const acceptedHeader = `Basic ${basicCredentials('kim', 'new')}`;
let runtime: Runtime;

beforeEach(async () => {
  // Only the header with the new password gets 200, so entering the old one shows the error.
  phone.http.answer(({ headers = {} }) => ({ status: headers.authorization === acceptedHeader ? 200 : 401, data: {} }));
  runtime = startCore(await phone.start());
  const preferences = services.UserPreferencesProvider.getInstance();
  // With `hostSSO` false, the renewal opens the password dialog. Without a stored environment, it
  // would return before asking.
  await preferences.setPreference('userenv', JSON.stringify({ hostUrl: 'crm.test', hostSSO: false }));
  await preferences.setPreference('loggedInUserName', 'kim');
  const properties = Object.assign(new model.VKCoreProperties(), { authHeaders: { Authorization: 'Basic old' } });
  security.AuthenticationManager.getInstance().updateVKCoreProperties(properties);
});

afterEach(() => {
  // The element exists only after a test with single sign-on, hence the optional call.
  document.getElementById('globalBody')?.remove();
  // The pause and the time of the last renewal belong to the runtime. If they outlived a test, the
  // next one would be refused a dialog for up to a minute.
  runtime.end();
  phone.kill();
});

const headers = () => security.AuthenticationManager.getInstance().getVKCoreProperties()?.authHeaders;

async function enterPassword(password: string): Promise<void> {
  await userEvent.fill(page.getByLabelText('Password', { exact: true }), password);
  await userEvent.click(page.getByRole('button', { name: 'Continue' }));
}

test('when the session has expired, asks for the password on the current screen, and then continues', async () => {
  // Not awaited yet, because the promise stays pending until the dialog has been answered.
  const done = LoginService.getInstance().handleAuthenticationException();
  await enterPassword('old');
  await expect.element(page.getByText('Wrong password')).toBeVisible();
  await enterPassword('new');
  await done;
  expect(headers()).toEqual({ Authorization: acceptedHeader });
  const preferences = services.UserPreferencesProvider.getInstance();
  expect(await preferences.getPreference('hasUserLoggedOut')).toBe('FALSE');
});

test('after the user has postponed signing in, asks again only when they do something', async () => {
  const service = LoginService.getInstance();
  VkRouter.getInstance().initialiseRouteGuard(service);
  webstore.WebStoreFactory.getSessionStore().set('host', 'crm.test');
  const sendRequest = async () =>
    (await connection.ConnectionManagerFactory.getConnectionManager()).getRequestHandler().get('https://crm.test/1');
  const dialog = () => document.querySelector('dialog');
  // The server refuses both requests, the second one while the dialog is open.
  const [firstRequest] = [sendRequest(), sendRequest()];
  await userEvent.click(page.getByRole('button', { name: 'Not now' }));
  await firstRequest;
  await vi.waitFor(() => expect(dialog()).toBeNull());
  // No click or Enter has been recorded since the pause began, so this refusal must be ignored.
  await sendRequest();
  // The absence of a dialog can't be awaited. The delay gives a wrongly opened one time to appear.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(dialog()).toBeNull();

  const button = document.createElement('button');
  document.body.append(button);
  // The pause listens on the document in the capture phase. It therefore records the click before
  // this handler sends the request, which then counts as the user's own.
  button.addEventListener('click', () => void sendRequest());
  button.click();
  await userEvent.click(page.getByRole('button', { name: 'Not now' }));
  await vi.waitFor(() => expect(dialog()).toBeNull());
  button.remove();
});

test('lets the user postpone signing in while the server is still checking the password', async () => {
  let onPasswordReceived = () => {};
  const passwordReceived = new Promise<void>((resolve) => {
    onPasswordReceived = resolve;
  });
  let refusePassword = () => {};
  // Holds the answer back until the test releases it, so "Not now" is clicked while the check is
  // still running.
  phone.http.answer(async () => {
    onPasswordReceived();
    await new Promise<void>((resolve) => {
      refusePassword = resolve;
    });
    return { status: 401, data: {} };
  });
  const done = LoginService.getInstance().handleAuthenticationException();
  await enterPassword('old');
  await passwordReceived;
  await userEvent.click(page.getByRole('button', { name: 'Not now' }));
  await expect.element(page.getByRole('button', { name: 'Not now' })).not.toBeInTheDocument();
  // The refusal arrives after the dialog has closed, and must not bring it back.
  refusePassword();
  await done;
  expect(document.querySelector('dialog')).toBeNull();
});

test('if the server rejects the stored credentials, asks for new ones instead of retrying', async () => {
  // Ends the runtime from the hook, since this test needs a device instead of a browser.
  runtime.end();
  const device = new SimulatedPhone();
  let status = 200;
  let tries = 0;
  device.http.answer(() => {
    tries++;
    return { status, data: {} };
  });
  runtime = startCore(await device.start());
  const service = LoginService.getInstance();
  const environment = JSON.stringify({ hostUrl: 'crm.test', hostSSO: false });
  await services.UserPreferencesProvider.getInstance().setPreference('userenv', environment);
  const remembered = { autoLogin_ui_preference_key: true, remember_credentials_ui_preference_key: true };
  const credentials = { username_key: 'kim', password_key: 'old', ...remembered };
  // Signs in once with 200, so that the credentials are remembered for the renewal.
  await service.initiateBasicAuthFlow((_, handler) => handler.submit(credentials), 'crm.test');

  // Resets the count as well, so that the first sign-in isn't included below.
  [status, tries] = [403, 0];
  const done = service.handleAuthenticationException();
  await expect.element(page.getByRole('button', { name: 'Not now' })).toBeVisible();
  // One request has tried the remembered password. The new one makes it two.
  expect(tries).toBe(1);
  status = 200;
  await enterPassword('new');
  await done;
  expect(tries).toBe(2);

  // The server refuses the request for another reason, which signing in can't fix.
  await service.handleAuthenticationException();
  // The last renewal finished less than a minute ago, so signInAgain() starts a pause without
  // asking the server.
  expect(tries).toBe(2);
  device.kill();
});

/**
 * Starts a phone whose user signed in through the company's single sign-on. Returns a spy that is called for each new
 * session.
 */
async function startWithSingleSignOn(device: SimulatedPhone): Promise<() => void> {
  runtime.end();
  runtime = startCore(await device.start());
  const environment = JSON.stringify({ hostUrl: 'crm.test', hostSSO: true });
  await services.UserPreferencesProvider.getInstance().setPreference('userenv', environment);
  const properties = { host: 'crm.test', authHeaders: { Authorization: 'Bearer old' } };
  security.AuthenticationManager.getInstance().updateVKCoreProperties(
    Object.assign(new model.VKCoreProperties(), properties),
  );
  // The capitals differ from the name in the first case below, which must still count as the same
  // user.
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'Kim.Weber' });
  const body = document.createElement('div');
  body.id = 'globalBody';
  document.body.append(body);
  const onNewSession = vi.fn();
  body.addEventListener('loginComplete', onNewSession);
  return onNewSession;
}

// Another user triggers a new session, and an unnamed one a pause. Both leave the old header in
// place, since it's replaced only after the owner has been confirmed.
test.each([
  ['the same user', 'kim.weber', 'Bearer new', 0],
  ['another user', 'Lea.Roth', 'Bearer old', 1],
  ['a user whom the server does not name', undefined, 'Bearer old', 0],
])(
  'renews a session by single sign-on only for its own user (signed in: %s)',
  async (_, UserName, Authorization, newSessions) => {
    const device = new SimulatedPhone();
    // One handler plays both roles: the relay hands out the token, and other requests return the
    // user's name.
    device.http.answer(({ url }) => ({ data: url.includes('tokenrelay') ? { access_token: 'new' } : { UserName } }));
    const onNewSession = await startWithSingleSignOn(device);
    await LoginService.getInstance().handleAuthenticationException();
    expect(headers()?.Authorization).toBe(Authorization);
    expect(onNewSession).toHaveBeenCalledTimes(newSessions);
    device.kill();
  },
);

test("stays on the current screen when the user closes the company's sign-on page", async () => {
  const device = new SimulatedPhone();
  device.http.answer(({ url }) =>
    url.includes('tokenrelay') ? { status: 302, headers: { location: 'https://id.test/' } } : { data: '<form>' },
  );
  await startWithSingleSignOn(device);
  await LoginService.getInstance().handleAuthenticationException();
  // Going to the login would have stored a flag here and set a route. A cancelled sign-on starts a
  // pause instead.
  expect(webstore.WebStoreFactory.getSessionStore().get('navigateToHostPage')).toBe('');
  expect(VkRouter.getInstance().getCurrentStateName()).toBeUndefined();
  device.kill();
});
