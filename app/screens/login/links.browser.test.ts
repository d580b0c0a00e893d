/*
 * Tests the login screen in a browser, with the real services on a simulated phone and network.
 * Most tests first sign in through `LoginService` and store the environment, then call `start`,
 * which starts the core again on the same phone, so stored data is still there. They then operate
 * the screen and check the `loginComplete` event and the recorded requests, above all which server
 * received what.
 */
import type { BasicChallenge, HttpRequest, HttpResponse } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type Runtime, services, startCore } from 'vkcore';
import { LoginService } from '../../auth/loginService.ts';
import { buildOAuthProperties, storeOAuthProperties } from '../../auth/oAuthProperties.ts';
import { storeEnvironment } from '../../auth/userEnvironment.ts';
import { setNotificationHandlers } from '../../navigation/notificationUtils.ts';
import { openReminder } from '../../reminders/appointmentNotificationUtils.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { Constants } from '../../vocabulary/index.ts';
import { showLogin } from './index.ts';

const ownHost = 'crm.company.example';
/**
 * Begins with the name of the real server, but belongs to evil.example, which is the name that the
 * question has to show.
 */
const lookalikeHost = `${ownHost}.evil.example`;
/**
 * Both preferences are true, so that the phone can sign in again after a restart without showing
 * the form.
 */
const credentials: BasicChallenge = {
  username_key: 'kim',
  password_key: 'perch',
  autoLogin_ui_preference_key: true,
  remember_credentials_ui_preference_key: true,
};
/**
 * The identity server has a host name of its own, so requests to it can be told apart from those
 * to `ownHost`.
 */
const oAuth = buildOAuthProperties(ownHost, {
  clientId: '1',
  clientSecret: 's',
  topologyUrl: 'https://id.company.example',
});

let phone: SimulatedPhone;
let runtime: Runtime;
let body: HTMLElement;
/**
 * Replaced in `start`, so after a restart it holds only the requests since then.
 */
let requests: HttpRequest[];
let endLogin: (() => void) | undefined;
const signedIn = vi.fn();

/** Simulates the company's server, and any other one. All of them accept every sign-in. */
function answer({ url }: HttpRequest): Partial<HttpResponse> {
  const { pathname, searchParams } = new URL(url);
  if (pathname.endsWith('/authorize')) {
    // Plays the part of a user who agrees at once: redirects to the app with a code, and returns
    // the `state` of the request, which an OAuth client compares with its own.
    return { status: 302, headers: { location: `vkm://?oAuth=true&code=1&state=${searchParams.get('state')}` } };
  }
  const isToken = pathname.endsWith('/token') || pathname.endsWith('/tokenrelay');
  return { data: isToken ? { access_token: 'secret', refresh_token: 'secret' } : {} };
}

beforeEach(async () => {
  phone = new SimulatedPhone();
  requests = [];
  phone.http.answer((request) => {
    requests.push(request);
    return answer(request);
  });
  body = document.createElement('div');
  body.id = 'globalBody';
  document.body.append(body);
  signedIn.mockReset();
  body.addEventListener('loginComplete', signedIn);
  runtime = startCore(await phone.start());
  const preferences = services.UserPreferencesProvider.getInstance();
  await preferences.setPreference(Constants.EULA_ACCEPTED, 'true');
  // Counts as a decision against a PIN. If it were undefined, a phone with biometrics would offer
  // the setup after signing in.
  await preferences.setPreference(Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.FALSE_KEY);
});

afterEach(() => {
  endLogin?.();
  runtime.end();
  phone.kill();
  body.remove();
});

/** Starts the app again. `openApp` simulates the event that opens it. */
async function start(openApp: () => unknown): Promise<void> {
  runtime = startCore(await phone.start());
  setNotificationHandlers(runtime);
  requests = [];
  // Runs after the core has started but before the screen opens, so a link is already in the cache
  // when the login looks for it.
  openApp();
  endLogin = showLogin(body);
}

const startWithLink = (link: string) =>
  start(() => ApplicationCacheService.getInstance().set(Constants.DEEPLINK_KEY, link));

/**
 * These sign in without the login screen, so the tests have to store the environment themselves.
 */
const signIns = {
  basic: () => LoginService.getInstance().initiateBasicAuthFlow((_, { submit }) => submit(credentials), ownHost),
  sso: () => LoginService.getInstance().initiateFedAuthFlow(ownHost, true),
  oauth: async () => {
    // The properties and the option are stored as well, because the login screen reads both from
    // the preferences after the restart.
    await storeOAuthProperties(oAuth);
    await services.UserPreferencesProvider.getInstance().setPreference(Constants.OAUTH_PROFILE_OPTION, 'Y');
    await LoginService.getInstance().initiateOAuthFlow(oAuth);
  },
};

test.each(['basic', 'sso', 'oauth'] as const)(
  'a link to a look-alike server sends it no data from the %s sign-in',
  async (type) => {
    await signIns[type]();
    await storeEnvironment({ hostUrl: ownHost, hostSSO: type !== 'basic' });
    await startWithLink(`vkm://?host=${lookalikeHost}`);
    await expect.element(page.getByRole('heading', { name: 'Sign in at evil.example?' })).toBeVisible();
    // Nothing may be sent to any server until the user has answered the question.
    expect(requests).toEqual([]);

    await userEvent.click(page.getByRole('button', { name: 'Continue' }));
    // A basic sign-in stops at an empty form, since there are no credentials for this server. The
    // other methods run through, because the simulated server accepts them.
    const isSettled = () =>
      type === 'basic' ? body.querySelector<HTMLInputElement>('#username')?.value === '' : signedIn.mock.calls.length;
    await vi.waitFor(() => expect(isSettled()).toBeTruthy());
    const sentRequests = requests.filter(({ url }) => new URL(url).hostname === lookalikeHost);
    // Without this, the next check would also pass if nothing had been sent at all.
    expect(sentRequests.length).toBeGreaterThan(0);
    // Data that this server itself has issued may be sent back to it.
    expect(JSON.stringify(sentRequests.slice(0, 2))).not.toMatch(/authorization|secret|perch|kim/i);
    // The OAuth setup of the user's own company must not be used for another server either.
    expect(requests.filter(({ url }) => url.includes('id.company.example'))).toEqual([]);
  },
);

test('users who ignore the link sign in as usual', async () => {
  await signIns.basic();
  await storeEnvironment({ hostUrl: ownHost, hostSSO: false });
  await startWithLink(`vkm://?host=${lookalikeHost}`);
  await userEvent.click(page.getByRole('button', { name: 'Ignore link' }));
  // No form is filled in here: the stored credentials are enough once the link is ignored.
  await vi.waitFor(() => expect(signedIn).toHaveBeenCalled());
  expect(requests.filter(({ url }) => url.includes('evil'))).toEqual([]);
});

test('lets the user sign in when the browser has filled in the fields', async () => {
  await storeEnvironment({ hostUrl: ownHost, hostSSO: false });
  endLogin = showLogin(body);
  await expect.element(page.getByLabelText('User name')).toBeVisible();
  for (const [id, text] of [
    ['username', 'kim'],
    ['password', 'perch'],
  ]) {
    const field = body.querySelector<HTMLInputElement>(`#${id}`);
    // Sets the value directly and raises only "change", because typing through `userEvent` would
    // raise "input" events too.
    if (field) field.value = text ?? '';
    field?.dispatchEvent(new Event('change', { bubbles: true }));
  }
  await expect.element(page.getByRole('button', { name: 'Sign in' })).not.toHaveAttribute('aria-disabled', 'true');
});

test('signs in known users immediately, even if the server is slow to send the options for the next sign-in', async () => {
  await signIns.basic();
  await storeEnvironment({ hostUrl: ownHost, hostSSO: false });
  const isForNextSignIn = ({ url }: HttpRequest) => url.includes('mobileAuthConfigurations');
  const onOptionsRequested = vi.fn();
  phone.http.answer((request) => {
    if (!isForNextSignIn(request)) return answer(request);
    onOptionsRequested();
    // Never settles. If the login waited for this answer, `signedIn` would not be called and the
    // test would time out.
    return new Promise(() => {});
  });
  await start(() => {});
  // Makes sure that the slow request was really sent, so the test can't pass without it.
  await vi.waitFor(() => expect(onOptionsRequested).toHaveBeenCalled());
  await vi.waitFor(() => expect(signedIn).toHaveBeenCalled());
});

const press = (name: string) => userEvent.click(page.getByRole('button', { name }));

test("users can't choose another server while the current one checks the password", async () => {
  await storeEnvironment({ hostUrl: ownHost, hostSSO: false });
  endLogin = showLogin(body);
  await userEvent.fill(page.getByLabelText('User name'), 'kim');
  // Needs an exact match, since labels that merely contain the word would match as well.
  await userEvent.fill(page.getByLabelText('Password', { exact: true }), 'perch');
  let accept = (_response: Partial<HttpResponse>) => {};
  // Keeps the request open until the test calls `accept`, which freezes the screen in the middle
  // of the check.
  phone.http.answer(
    () =>
      new Promise((resolve) => {
        accept = resolve;
      }),
  );
  await press('Sign in');
  // Clicks through the DOM, because `userEvent` waits until an element can be operated.
  body.querySelector<HTMLButtonElement>('form p .login-link')?.click();
  await expect.element(page.getByRole('button', { name: 'Checking' })).toBeVisible();
  // Restored before the pending request is accepted, so that the requests that follow it get an
  // answer.
  phone.http.answer(answer);
  accept({});
  await vi.waitFor(() => expect(signedIn).toHaveBeenCalled());
});

test.each([
  {
    place: 'at the start',
    async forget() {
      // Biometrics fail, so the phone asks for the PIN. Canceling that leads to the choice of
      // method, then to the host, and finally to the form.
      phone.identity.isRecognized = false;
      await start(() => {});
      for (const name of ['Not now', 'User name and password', 'Continue']) await press(name);
    },
  },
  {
    place: 'in the settings',
    async forget() {
      const service = LoginService.getInstance();
      // The real PIN is 1234, so each challenge gets a wrong answer until the phone gives up.
      await expect(service.disableBiometric((_, { submit }) => submit({ pin: '0000' }))).rejects.toThrow('too often');
      // The PIN must stay until the user signs out. Until then, renewing the sign-in may not require the password.
      expect(await service.removeForgottenPin()).toBe(false);
      await service.logout(true);
      endLogin = showLogin(body);
    },
  },
])('users who forgot the PIN ($place) sign in with the password, and choose a new PIN', async ({ forget }) => {
  phone.identity.enrolled = ['biometric'];
  await signIns.basic();
  await storeEnvironment({ hostUrl: ownHost, hostSSO: false });
  await LoginService.getInstance().enableBiometric((_, { submit }) => submit({ pin: '1234' }));
  await forget();
  await userEvent.fill(page.getByLabelText('User name'), 'kim');
  await userEvent.fill(page.getByLabelText('Password', { exact: true }), 'perch');
  await press('Sign in');
  phone.identity.isRecognized = true;
  await press('Set up');
  // The first round chooses the PIN and the second confirms it. Both have to be equal, or the
  // screen would stay at the confirmation.
  for (let entry = 0; entry < 2; entry++) {
    await userEvent.click(page.getByLabelText('Digit 1'));
    await userEvent.keyboard('5678');
    await press('Continue');
  }
  await expect.element(page.getByRole('heading', { name: 'All set' })).toBeVisible();
});

const reminder = { id: 1, title: 'Site walk', body: '', at: new Date() };
/**
 * Returns a function, because the test opens the same link twice: before the login screen appears,
 * and while it asks for the PIN.
 */
const openByLink = (host: string) => () =>
  ApplicationCacheService.getInstance().set(Constants.DEEPLINK_KEY, `vkm://?host=${host}&type=basic`);

test.each([
  { way: 'a link to the server', openApp: openByLink(ownHost) },
  { way: 'a link to another server', openApp: openByLink(lookalikeHost), question: 'Sign in at evil.example?' },
  { way: 'a message', openApp: () => phone.push.tap({ data: { resource: 'contacts', primaryKey: '7' } }) },
  { way: 'a reminder', openApp: () => openReminder({ ...reminder, extra: { id: 7 } }) },
])('$way opens nothing until the user has entered the PIN', async ({ openApp, question }) => {
  phone.identity.enrolled = ['biometric'];
  await signIns.basic();
  await storeEnvironment({ hostUrl: ownHost, hostSSO: false });
  await LoginService.getInstance().enableBiometric((_, { submit }) => submit({ pin: '1234' }));
  // Rules out biometrics, so the login has to show the PIN view.
  phone.identity.isRecognized = false;
  await start(openApp);
  await expect.element(page.getByRole('heading', { name: 'Enter your PIN' })).toBeVisible();
  // Opens the app a second time while the PIN view is shown, which must not replace it.
  openApp();
  // There is no event to wait for when nothing should happen, so the test gives a wrong reaction
  // some time to appear.
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.element(page.getByRole('heading', { name: 'Enter your PIN' })).toBeVisible();
  expect([signedIn.mock.calls, requests]).toEqual([[], []]);

  await userEvent.click(page.getByLabelText('Digit 1'));
  await userEvent.keyboard('1234');
  await userEvent.click(page.getByRole('button', { name: 'Sign in' }));
  // The question about another server may only come after the PIN. In the other cases the login
  // completes exactly once, although the app was opened twice.
  if (question) await expect.element(page.getByRole('heading', { name: question })).toBeVisible();
  else await vi.waitFor(() => expect(signedIn).toHaveBeenCalledOnce());
});
