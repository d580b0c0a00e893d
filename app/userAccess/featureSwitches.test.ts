/*
 * Checks the switches for card scans and appointment reminders on a simulated phone. A test starts
 * its own runtime with the platform it needs, replaces the company's settings with a mock and then
 * asks the switch. Afterwards the mocks are restored and the runtime ends, so that nothing carries
 * over to the next test.
 */
import { SimulatedPhone, type SimulatedPhoneOptions } from 'platform/simulated';
import { afterEach, expect, it, vi } from 'vitest';
import { type Runtime, services, startCore } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { isAppointmentLocalNotificiationEnabled, isCardScanEnabled } from './featureSwitches.ts';

let runtime: Runtime;

async function start(options?: SimulatedPhoneOptions) {
  runtime = startCore(await new SimulatedPhone(options).start());
  // The user's regions are DE and AT, on which the cases with regions below depend.
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', Territory: 'DE,AT' });
}

afterEach(() => {
  vi.restoreAllMocks();
  runtime.end();
});

const enabledScan = { enableCardScan: true };

// Object type, platform and the main setting must all permit the scan before regions matter. An
// empty or missing list of regions allows everybody, and so does 'all'. ['FR', 'AT'] shares AT
// with the user, while ['FR'] shares nothing.
it.each<[string, SimulatedPhoneOptions['platform'] & string, services.AppSettings['cardScan'], boolean]>([
  ['contacts', 'ios', enabledScan, true],
  ['accounts', 'ios', enabledScan, false],
  ['leads', 'web', enabledScan, false],
  ['leads', 'android', {}, false],
  ['leads', 'android', undefined, false],
  ['leads', 'android', { ...enabledScan, enableCardScanInRegion: [] }, true],
  ['leads', 'android', { ...enabledScan, enableCardScanInRegion: ['FR', 'all'] }, true],
  ['leads', 'android', { ...enabledScan, enableCardScanInRegion: ['FR', 'AT'] }, true],
  ['leads', 'android', { ...enabledScan, enableCardScanInRegion: ['FR'] }, false],
])('card scans for %s on %s with the settings %j are enabled: %s', async (objectType, platform, settings, enabled) => {
  await start({ platform });
  // Replaced on the prototype, so it applies to whichever instance the switch gets from
  // `getInstance`.
  vi.spyOn(services.AppSettingsProvider.prototype, 'getCardScanSettings').mockResolvedValue(settings);
  expect(await isCardScanEnabled(objectType)).toBe(enabled);
});

it('enables appointment reminders until the user turns them off', async () => {
  await start();
  const settings = vi.spyOn(services.AppSettingsProvider.prototype, 'getLocalNotificationSettings');
  settings.mockResolvedValue({ appointments: { enabled: true } });
  expect(await isAppointmentLocalNotificiationEnabled()).toBe(true);
  const preferences = services.UserPreferencesProvider.getInstance();
  // The preference is the string 'false', not a boolean. Before this line it isn't set, and
  // reminders count as on.
  await preferences.setPreference(Constants.PREFERENCE_LOCAL_NOTIF_APPT, 'false');
  expect(await isAppointmentLocalNotificiationEnabled()).toBe(false);
});
