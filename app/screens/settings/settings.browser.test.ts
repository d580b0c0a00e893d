/*
 * Runs the settings view model in a browser against a simulated phone. Before each test a new
 * phone with enrolled biometrics and a new core are started and the section "system" is opened, so
 * a test begins there unless it chooses otherwise. The tests call the view model directly, as the
 * page would. Changes to the sign-in span several PIN steps, so the tests start them without
 * awaiting, wait for `selectedView`, enter a PIN and only then await the result.
 */
import { IdentityError, type PinChallenge, type PinChallengeCallback } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type Runtime, services, startCore, state, util, webstore } from 'vkcore';
import { LoginService } from '../../auth/loginService.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { readDeveloperSettings } from '../../shell/developerSettings.ts';
import { FrontLayer } from '../../shell/frontLayer.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { placeDialogs } from '../../start/placeDialogs.ts';
import { Constants } from '../../vocabulary/index.ts';
import { ratingAddress } from './feedback.ts';
import SettingsViewModel, { type SettingsView } from './viewModel.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
let screen: SettingsViewModel;

class EmptyViewModel {
  dispose(): void {}
}

beforeEach(async () => {
  phone = new SimulatedPhone();
  phone.identity.enrolled = ['biometric', 'fingerprint'];
  runtime = startCore(await phone.start());
  // Every screen loads as an empty one, so a test that navigates, for example to the login,
  // doesn't start a real screen.
  runtime.provide(screenLoader, async () => ({ view: '', ViewModel: EmptyViewModel }));
  createNavigationTracker();
  screen = new SettingsViewModel();
  await screen.settingSelection('system');
});

afterEach(() => {
  vi.restoreAllMocks();
  screen.dispose();
  runtime.end();
});

const createPinEvent = (detail: string) => new CustomEvent('pinCollection', { detail });
const waitForView = (view: SettingsView) => vi.waitFor(() => expect(screen.selectedView.value).toBe(view), 5000);
const readSetup = () =>
  services.UserPreferencesProvider.getInstance().getPreference(Constants.IS_LOCAL_AUTH_SETUP_DONE);

/** Simulates the phone, which asks for the PIN before it changes how the user signs in. */
function askForPin(challenge: PinChallengeCallback): Promise<void> {
  // The promise stays open over any number of attempts. A wrong PIN calls the challenge again with
  // an error, "1234" resolves the promise, and cancelling rejects it.
  return new Promise((resolve, reject) => {
    const ask = (failure: Partial<PinChallenge> = {}) =>
      challenge(
        { type: 'Login', ...failure },
        {
          submit: ({ pin }) => (pin === '1234' ? resolve() : ask({ error: { errorCode: '10408' } })),
          cancel: () => reject(new IdentityError('cancelled', 'The user gave up')),
        },
      );
    ask();
  });
}

async function useBiometric(): Promise<void> {
  // Marks local sign-in as set up without going through the PIN steps. The section has to be
  // opened again, since it reads this preference while loading.
  await services.UserPreferencesProvider.getInstance().setPreference(Constants.IS_LOCAL_AUTH_SETUP_DONE, 'TRUE');
  await screen.settingSelection('system');
}

it('turns on biometric sign-in after the user has entered a new PIN twice', async () => {
  const { localAuth } = screen;
  expect([localAuth.showBiometricOption.value, localAuth.isBiometricEnabled.value]).toEqual([true, false]);
  // Not awaited yet, because the change settles only after the PIN steps below. Awaiting it here
  // would block the test.
  const change = localAuth.onBiometricToggle();
  await waitForView('setPin');
  localAuth.onPinSetup(createPinEvent('1234'));
  // The second entry differs from the first, so the view must stay on "confirmPin" and report the
  // mismatch. Going back then leads to a new first entry, and the change is still running.
  localAuth.onPinConfirm(createPinEvent('4321'));
  expect([localAuth.isPinMismatch.value, screen.selectedView.value]).toEqual([true, 'confirmPin']);
  screen.back();
  await waitForView('setPin');
  localAuth.onPinSetup(createPinEvent('1234'));
  localAuth.onPinConfirm(createPinEvent('1234'));
  await change;
  expect([localAuth.isBiometricEnabled.value, screen.selectedView.value]).toEqual([true, 'system']);
  expect(await readSetup()).toBe('TRUE');
});

it("the phone's back button returns from a section to the list of sections", async () => {
  screen.connected();
  // The setup left the screen on "system", so one step back leads to the list of sections and not
  // out of the settings.
  runtime.get(FrontLayer).leave?.();
  await waitForView('default');
  screen.dispose();
  // Disposing must release the back button, or it would still act on settings that are closed.
  expect(runtime.get(FrontLayer).leave).toBeUndefined();
});

it('lets the user turn off the PIN if the phone has no fingerprints any more', async () => {
  phone.identity.enrolled = [];
  await screen.settingSelection('system');
  expect(screen.localAuth.showBiometricOption.value).toBe(false);
  // Nothing is enrolled, yet the option is back because the setup is stored as done. Otherwise the
  // user would have no way to turn it off.
  await useBiometric();
  expect(screen.localAuth.showBiometricOption.value).toBe(true);
});

it("changes nothing if the user doesn't know the PIN", async () => {
  vi.spyOn(LoginService.prototype, 'disableBiometric').mockImplementation(askForPin);
  await useBiometric();
  const change = screen.localAuth.onBiometricToggle();
  await waitForView('loginPin');
  screen.localAuth.onPinLogin(createPinEvent('0000'));
  await waitForView('loginPin');
  expect(screen.localAuth.isPinMismatch.value).toBe(true);
  // Giving up rejects the challenge, and the change must still end normally, with biometric
  // sign-in on and the section visible again.
  screen.back();
  await change;
  expect([screen.localAuth.isBiometricEnabled.value, screen.selectedView.value]).toEqual([true, 'system']);
});

it('asks for the PIN only once when removing the PIN and biometric sign-in', async () => {
  const changes = [
    vi.spyOn(LoginService.prototype, 'disableBiometric').mockImplementation(askForPin),
    vi.spyOn(LoginService.prototype, 'disablePin').mockImplementation(askForPin),
  ];
  await useBiometric();
  const forgetting = screen.localAuth.forget();
  await waitForView('loginPin');
  screen.localAuth.onPinLogin(createPinEvent('1234'));
  // Both mocks ask for a PIN, but the test enters it once. This can settle only if the second
  // challenge is answered without the user.
  await forgetting;
  expect(changes.map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

it('applies developer options at the next sign-in, and shows them when the settings open again', async () => {
  const { developer } = screen;
  developer.intervals[1]?.choose();
  developer.switches.find(({ name }) => name === 'forceOffline')?.toggle();
  developer.applyDevSettings();
  expect(VkRouter.getInstance().getCurrentStateName()).toBe('login');
  // One hour in milliseconds: 60 × 60 × 1000 = 3,600,000. It belongs to the interval chosen above,
  // at index 1.
  const syncLogTimeInterval = { text: { ref: 'settings.INTERVAL_HOUR' }, value: 3_600_000 };
  const untouched = { enableBotReadOut: true, enableTextscan: true, enableGQL: false };
  expect(readDeveloperSettings()).toMatchObject({ ...untouched, forceOffline: true, syncLogTimeInterval });
  // A second view model stands for opening the settings again. It must take the interval from what
  // was stored, since it shares no state with the first.
  const next = new SettingsViewModel();
  expect(next.developer.syncLogTimeInterval.value).toBe('settings.INTERVAL_HOUR');
  next.dispose();
});

it.each([
  ['android', 'granted', undefined],
  ['android', 'denied', 'REMINDERS_BLOCKED'],
  ['web', 'granted', 'NO_REMINDERS_HERE'],
] as const)('on %s with notifications %s, the reason for missing reminders is %s', async (platform, state, reason) => {
  // The setup has already started a core on the default phone. It has to end before one starts on
  // another platform.
  runtime.end();
  const device = new SimulatedPhone({ platform });
  device.permissions.set('notifications', state);
  runtime = startCore(await device.start());
  // With reminders enabled by the company, the first check passes, and the result depends on
  // platform and permission alone. On the web the missing reminder service decides, even though
  // the permission is granted.
  vi.spyOn(services.AppSettingsProvider.prototype, 'getLocalNotificationSettings').mockResolvedValue({
    appointments: { enabled: true },
  });
  const settings = new SettingsViewModel();
  await settings.settingSelection('localNotifications');
  expect([settings.reminderProblem.value, settings.reminders.isOffered.value]).toEqual([reason, reason === undefined]);
  settings.dispose();
});

it("asks before signing out offline, since the user couldn't sign in again", async () => {
  const logout = vi.spyOn(LoginService.prototype, 'logout').mockResolvedValue();
  const host = document.createElement('div');
  document.body.append(host);
  placeDialogs(host);
  phone.network.goOffline();
  screen.logout();
  await userEvent.click(page.getByRole('button', { name: 'Stay signed in' }));
  expect(logout).not.toHaveBeenCalled();

  // Online and without pending changes there is no reason to ask, so this sign-out goes ahead
  // without a dialog.
  phone.network.goOnline();
  screen.logout();
  await vi.waitFor(() => expect(logout).toHaveBeenCalledOnce());
  host.remove();
});

it('shows new options of the company while the user is looking at the settings', async () => {
  screen.connected();
  await screen.settingSelection('general');
  expect(screen.feedback.address.value).toBe('');
  // The mock comes after the section has loaded, so the new address can appear only through a
  // reload. The dispatch below triggers it, and `connected` must have run for the screen to follow
  // the store.
  vi.spyOn(services.AppSettingsProvider.prototype, 'getAppSettings').mockResolvedValue({ feedbackURL: 'a@b.example' });
  state.store.dispatch({ type: 'APP_DEF_INFO_UPDATE', applicationVersion: '1' });
  await vi.waitFor(() => expect(screen.feedback.address.value).toBe('a@b.example'));
});

it('lets the user try again if leaving the demo mode fails', async () => {
  webstore.WebStoreFactory.getLocalStore().set(util.Constants.IN_DEMO_MODE, 'true');
  vi.spyOn(services.AppCacheManager.prototype, 'flushAll').mockRejectedValue(new Error('The disk fails'));
  screen.logout();
  // The loading view appears while the app tries to leave the demo mode. The failure must then
  // bring back the list, where the user can sign out again.
  await waitForView('loading');
  await waitForView('default');
});

it('puts a rating with any characters into a single email', () => {
  // Parsing the address shows whether the text was encoded. A bare "&" would end the body after
  // "Fast ", and a bare "#" would start the fragment.
  const address = new URL(ratingAddress('a@b.example', 4, 'Fast & good?\n#1'));
  expect(address.searchParams.get('body')).toBe('Rating: 4 \nComments: Fast & good?\n#1');
});
