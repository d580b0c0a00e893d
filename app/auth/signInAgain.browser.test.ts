import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { connection, model, type Runtime, security, services, startCore, webstore } from 'vkcore';
import { VkRouter } from '../shell/router.ts';
import { basicCredentials } from './basicCredentials.ts';
import { LoginService } from './loginService.ts';

const phone = new SimulatedPhone({ platform: 'web' });
const accepted = `Basic ${basicCredentials('kim', 'new')}`;
let runtime: Runtime;

beforeEach(async () => {
  phone.http.answer(({ headers = {} }) => ({ status: headers.authorization === accepted ? 200 : 401, data: {} }));
  runtime = startCore(await phone.start());
  const preferences = services.UserPreferencesProvider.getInstance();
  await preferences.setPreference('userenv', JSON.stringify({ hostUrl: 'crm.test', hostSSO: false }));
  await preferences.setPreference('loggedInUserName', 'kim');
  const properties = Object.assign(new model.VKCoreProperties(), { authHeaders: { Authorization: 'Basic old' } });
  security.AuthenticationManager.getInstance().updateVKCoreProperties(properties);
});

afterEach(() => {
  document.getElementById('globalBody')?.remove();
  runtime.end();
  phone.kill();
});

const headers = () => security.AuthenticationManager.getInstance().getVKCoreProperties()?.authHeaders;

async function answer(password: string): Promise<void> {
  await userEvent.fill(page.getByLabelText('Password', { exact: true }), password);
  await userEvent.click(page.getByRole('button', { name: 'Go on' }));
}

test('asks a user whose session has expired for the password on the current screen, and then continues', async () => {
  const done = LoginService.getInstance().handleAuthenticationException();
  await answer('old');
  await expect.element(page.getByText('This password is wrong')).toBeVisible();
  await answer('new');
  await done;
  expect(headers()).toEqual({ Authorization: accepted });
  const preferences = services.UserPreferencesProvider.getInstance();
  expect(await preferences.getPreference('hasUserLoggedOut')).toBe('FALSE');
});

test('asks a user who has postponed signing in only after their next action', async () => {
  const service = LoginService.getInstance();
  VkRouter.getInstance().initialiseRouteGuard(service);
  webstore.WebStoreFactory.getSessionStore().set('host', 'crm.test');
  const ask = async () =>
    (await connection.ConnectionManagerFactory.getConnectionManager()).getRequestHandler().get('https://crm.test/1');
  const dialog = () => document.querySelector('dialog');
  const [late] = [ask(), ask()];
  await userEvent.click(page.getByRole('button', { name: 'Not now' }));
  await late;
  await vi.waitFor(() => expect(dialog()).toBeNull());
  await ask();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(dialog()).toBeNull();

  const button = document.createElement('button');
  document.body.append(button);
  button.addEventListener('click', () => void ask());
  button.click();
  await userEvent.click(page.getByRole('button', { name: 'Not now' }));
  await vi.waitFor(() => expect(dialog()).toBeNull());
  button.remove();
});

test('lets the user postpone signing in while the server is still checking the password', async () => {
  let onAsked = () => {};
  const isAsked = new Promise<void>((resolve) => {
    onAsked = resolve;
  });
  let refuse = () => {};
  phone.http.answer(async () => {
    onAsked();
    await new Promise<void>((resolve) => {
      refuse = resolve;
    });
    return { status: 401, data: {} };
  });
  const done = LoginService.getInstance().handleAuthenticationException();
  await answer('old');
  await isAsked;
  await userEvent.click(page.getByRole('button', { name: 'Not now' }));
  await expect.element(page.getByRole('button', { name: 'Not now' })).not.toBeInTheDocument();
  refuse();
  await done;
  expect(document.querySelector('dialog')).toBeNull();
});

test("asks the user if the server rejects the stored credentials, and doesn't retry by itself", async () => {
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
  await service.initiateBasicAuthFlow((_, handler) => handler.submit(credentials), 'crm.test');

  [status, tries] = [403, 0];
  const done = service.handleAuthenticationException();
  await expect.element(page.getByRole('button', { name: 'Not now' })).toBeVisible();
  expect(tries).toBe(1);
  status = 200;
  await answer('new');
  await done;
  expect(tries).toBe(2);

  // The server refuses the request for another reason, which signing in can't fix.
  await service.handleAuthenticationException();
  expect(tries).toBe(2);
  device.kill();
});

/**
 * Starts a phone whose user signed in through the company's single sign-on. Returns a spy that is called for each new
 * session.
 */
async function startByCompany(device: SimulatedPhone): Promise<() => void> {
  runtime.end();
  runtime = startCore(await device.start());
  const environment = JSON.stringify({ hostUrl: 'crm.test', hostSSO: true });
  await services.UserPreferencesProvider.getInstance().setPreference('userenv', environment);
  const properties = { host: 'crm.test', authHeaders: { Authorization: 'Bearer old' } };
  security.AuthenticationManager.getInstance().updateVKCoreProperties(
    Object.assign(new model.VKCoreProperties(), properties),
  );
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'Kim.Weber' });
  const body = document.createElement('div');
  body.id = 'globalBody';
  document.body.append(body);
  const begin = vi.fn();
  body.addEventListener('loginComplete', begin);
  return begin;
}

test.each([
  ['the same user', 'kim.weber', 'Bearer new', 0],
  ['another user', 'Lea.Roth', 'Bearer old', 1],
  ['a user whom the server does not name', undefined, 'Bearer old', 0],
])(
  'when single sign-on returns %s, the session continues only for its own user',
  async (_, UserName, Authorization, starts) => {
    const device = new SimulatedPhone();
    device.http.answer(({ url }) => ({ data: url.includes('tokenrelay') ? { access_token: 'new' } : { UserName } }));
    const begin = await startByCompany(device);
    await LoginService.getInstance().handleAuthenticationException();
    expect(headers()?.Authorization).toBe(Authorization);
    expect(begin).toHaveBeenCalledTimes(starts);
    device.kill();
  },
);

test("stays on the current screen when the user closes the company's sign-on page", async () => {
  const device = new SimulatedPhone();
  device.http.answer(({ url }) =>
    url.includes('tokenrelay') ? { status: 302, headers: { location: 'https://id.test/' } } : { data: '<form>' },
  );
  await startByCompany(device);
  await LoginService.getInstance().handleAuthenticationException();
  expect(webstore.WebStoreFactory.getSessionStore().get('navigateToHostPage')).toBe('');
  expect(VkRouter.getInstance().getCurrentStateName()).toBeUndefined();
  device.kill();
});
