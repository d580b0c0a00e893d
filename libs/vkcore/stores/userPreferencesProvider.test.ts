/*
 * Runs the preferences provider on a simulated phone, across a restart and a failing write.
 */
import { FileError } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { expect, it } from 'vitest';
import { Runtime } from '../runtime/runtime.ts';
import { UserPreferencesProvider } from './userPreferencesProvider.ts';

it('restores preferences after a restart, and does not reject when the device is full', async () => {
  const phone = new SimulatedPhone();
  new Runtime(await phone.start()).start();
  await UserPreferencesProvider.getInstance().setPreference('hasUserLoggedOut', 'TRUE');

  // A second runtime on the same phone has new store objects, so the value must come from what the
  // phone kept. The provider is fetched again because it belongs to the current runtime.
  const runtime = new Runtime(await phone.start()).start();
  const preferences = UserPreferencesProvider.getInstance();
  expect(await preferences.getPreferences(['hasUserLoggedOut', 'userenv'])).toEqual({ hasUserLoggedOut: 'TRUE' });

  phone.fail('files.write', new FileError('no-room', 'The device is full'));
  // Resolves although the write fails, and the key stays without a value.
  await preferences.setPreference('userenv', '{}');
  expect(await preferences.getPreference('userenv')).toBeUndefined();
  await preferences.clearAllUserPreferences();
  expect(await preferences.getPreference('hasUserLoggedOut')).toBeUndefined();
  runtime.end();
});
