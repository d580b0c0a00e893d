import { IdentityError, type PinChallenge, type PinChallengeCallback } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type Runtime, services, startCore, state, util, webstore } from 'vkcore';
import { LoginService } from '../../auth/loginService.ts';
import { placeDialogs } from '../../dialogs/placeDialogs.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { readDeveloperSettings } from '../../shell/developerSettings.ts';
import { FrontLayer } from '../../shell/frontLayer.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { Constants } from '../../vocabulary/index.ts';
import { ratingAddress } from './feedback.ts';
import SettingsViewModel, { type SettingsView } from './viewModel.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
let screen: SettingsViewModel;

class Plain {
  dispose(): void {}
}

beforeEach(async () => {
  phone = new SimulatedPhone();
  phone.identity.enrolled = ['biometric', 'fingerprint'];
  runtime = startCore(await phone.start());
  runtime.fill(screenLoader, async () => ({ view: '', ViewModel: Plain }));
  createNavigationTracker();
  screen = new SettingsViewModel();
  await screen.settingSelection('system');
});

afterEach(() => {
  vi.restoreAllMocks();
  screen.dispose();
  runtime.end();
});

const pin = (detail: string) => new CustomEvent('pinCollection', { detail });
const shows = (view: SettingsView) => vi.waitFor(() => expect(screen.selectedView.value).toBe(view), 5000);
const readSetup = () =>
  services.UserPreferencesProvider.getInstance().getPreference(Constants.IS_LOCAL_AUTH_SETUP_DONE);

/** What the phone does before it changes how it knows its user. */
function askForPin(challenge: PinChallengeCallback): Promise<void> {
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
  await services.UserPreferencesProvider.getInstance().setPreference(Constants.IS_LOCAL_AUTH_SETUP_DONE, 'TRUE');
  await screen.settingSelection('system');
}

it('the phone learns to know its user once he has written his PIN twice', async () => {
  const { localAuth } = screen;
  expect([localAuth.showBiometricOption.value, localAuth.isBiometricEnabled.value]).toEqual([true, false]);
  const change = localAuth.onBiometricToggle();
  await shows('setPin');
  localAuth.onPinSetup(pin('1234'));
  localAuth.onPinConfirm(pin('4321'));
  expect([localAuth.isPinMismatch.value, screen.selectedView.value]).toEqual([true, 'confirmPin']);
  screen.back();
  await shows('setPin');
  localAuth.onPinSetup(pin('1234'));
  localAuth.onPinConfirm(pin('1234'));
  await change;
  expect([localAuth.isBiometricEnabled.value, screen.selectedView.value]).toEqual([true, 'system']);
  expect(await readSetup()).toBe('TRUE');
});

it('the back button of the phone leads from a section to the others', async () => {
  screen.connected();
  runtime.get(FrontLayer).leave?.();
  await shows('default');
  screen.dispose();
  expect(runtime.get(FrontLayer).leave).toBeUndefined();
});

it('a phone that knows no finger any more can still be told to ask for no PIN', async () => {
  phone.identity.enrolled = [];
  await screen.settingSelection('system');
  expect(screen.localAuth.showBiometricOption.value).toBe(false);
  await useBiometric();
  expect(screen.localAuth.showBiometricOption.value).toBe(true);
});

it('who does not know the PIN changes nothing', async () => {
  vi.spyOn(LoginService.prototype, 'disableBiometric').mockImplementation(askForPin);
  await useBiometric();
  const change = screen.localAuth.onBiometricToggle();
  await shows('loginPin');
  screen.localAuth.onPinLogin(pin('0000'));
  await shows('loginPin');
  expect(screen.localAuth.isPinMismatch.value).toBe(true);
  screen.back();
  await change;
  expect([screen.localAuth.isBiometricEnabled.value, screen.selectedView.value]).toEqual([true, 'system']);
});

it('the phone forgets its user for one PIN', async () => {
  const changes = [
    vi.spyOn(LoginService.prototype, 'disableBiometric').mockImplementation(askForPin),
    vi.spyOn(LoginService.prototype, 'disablePin').mockImplementation(askForPin),
  ];
  await useBiometric();
  const forgetting = screen.localAuth.forget();
  await shows('loginPin');
  screen.localAuth.onPinLogin(pin('1234'));
  await forgetting;
  expect(changes.map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

it('what developers choose holds from the next sign-in on, and is shown again', async () => {
  const { developer } = screen;
  developer.intervals[1]?.choose();
  developer.switches.find(({ name }) => name === 'forceOffline')?.toggle();
  developer.applyDevSettings();
  expect(VkRouter.getInstance().getCurrentStateName()).toBe('login');
  const syncLogTimeInterval = { text: { ref: 'settings.INTERVAL_HOUR' }, value: 3_600_000 };
  const untouched = { enableBotReadOut: true, enableTextscan: true, enableGQL: false };
  expect(readDeveloperSettings()).toMatchObject({ ...untouched, forceOffline: true, syncLogTimeInterval });
  const next = new SettingsViewModel();
  expect(next.developer.syncLogTimeInterval.value).toBe('settings.INTERVAL_HOUR');
  next.dispose();
});

it.each([
  ['android', 'granted', undefined],
  ['android', 'denied', 'REMINDERS_BLOCKED'],
  ['web', 'granted', 'NO_REMINDERS_HERE'],
] as const)('on %s with notifications %s, reminders are missing for the reason %s', async (platform, state, reason) => {
  runtime.end();
  const device = new SimulatedPhone({ platform });
  device.permissions.set('notifications', state);
  runtime = startCore(await device.start());
  vi.spyOn(services.AppSettingsProvider.prototype, 'getLocalNotificationSettings').mockResolvedValue({
    appointments: { enabled: true },
  });
  const settings = new SettingsViewModel();
  await settings.settingSelection('localNotifications');
  expect([settings.noReminders.value, settings.reminders.isOffered.value]).toEqual([reason, reason === undefined]);
  settings.dispose();
});

it('who is offline is asked before he signs out, since he could not get in again', async () => {
  const logout = vi.spyOn(LoginService.prototype, 'logout').mockResolvedValue();
  const host = document.createElement('div');
  document.body.append(host);
  placeDialogs(host);
  phone.network.goOffline();
  screen.logout();
  await userEvent.click(page.getByRole('button', { name: 'Stay signed in' }));
  expect(logout).not.toHaveBeenCalled();

  phone.network.goOnline();
  screen.logout();
  await vi.waitFor(() => expect(logout).toHaveBeenCalledOnce());
  host.remove();
});

it('what the company offers comes while the user already looks', async () => {
  screen.connected();
  await screen.settingSelection('general');
  expect(screen.feedback.address.value).toBe('');
  vi.spyOn(services.AppSettingsProvider.prototype, 'getAppSettings').mockResolvedValue({ feedbackURL: 'a@b.example' });
  state.store.dispatch({ type: 'APP_DEF_INFO_UPDATE', applicationVersion: '1' });
  await vi.waitFor(() => expect(screen.feedback.address.value).toBe('a@b.example'));
});

it('who cannot leave a demonstration can try again', async () => {
  webstore.WebStoreFactory.getLocalStore().set(util.Constants.IN_DEMO_MODE, 'true');
  vi.spyOn(services.AppCacheManager.prototype, 'flushAll').mockRejectedValue(new Error('The disk fails'));
  screen.logout();
  await shows('loading');
  await shows('default');
});

it('a rating stays one mail, whatever the user writes', () => {
  const address = new URL(ratingAddress('a@b.example', 4, 'Fast & good?\n#1'));
  expect(address.searchParams.get('body')).toBe('Rating: 4 \nComments: Fast & good?\n#1');
});
