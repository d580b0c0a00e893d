import { device, Runtime, services } from 'vkcore';
import { clearStores } from '../../../auth/resetApp.ts';
import type { UserEnvironment } from '../../../auth/userEnvironment.ts';
import { showAlert } from '../../../dialogs/dialogUtils.ts';

const text =
  'This application needs to be reset because of a platform upgrade. This will clear your preferences and log you out. ' +
  'You need to restart the app and enter user credentials for login. You might be asked to enter your Hostname or QR ' +
  'code. Tap “Continue" to proceed with the reset.';

async function reset({ hostUrl, hostSSO }: UserEnvironment): Promise<void> {
  const { clipboard } = Runtime.current.platform;
  const kept = JSON.stringify({ vkmRestorehostUrl: hostUrl, vkmRestorehostSSO: hostSSO });
  // Without it, the user writes the host themselves.
  await clipboard.writeText(kept).catch(() => {});
  await services.UserPreferencesProvider.getInstance().clearAllUserPreferences();
  await clearStores();
}

/** What an upgrade of Android did to the phone's memory of its user can be mended only so. False on other phones. */
export function offerStorageReset(environment: UserEnvironment, done: () => void): boolean {
  if (!device.isAndroid()) return false;
  showAlert({ label: 'Continue', message: text, callback: () => void reset(environment).finally(done) });
  return true;
}

/** The host that a reset has left behind, once. */
export async function takeHostOfReset(): Promise<UserEnvironment | undefined> {
  if (!device.isAndroid()) return undefined;
  const { clipboard } = Runtime.current.platform;
  try {
    const { vkmRestorehostUrl: hostUrl, vkmRestorehostSSO: hostSSO } = JSON.parse(await clipboard.readText());
    if (typeof hostUrl !== 'string') return undefined;
    await clipboard.writeText('.');
    return { hostUrl, hostSSO: hostSSO === true };
  } catch {
    // Most of the time something else is there, or nothing.
    return undefined;
  }
}
