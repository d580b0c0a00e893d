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
  const storedHost = JSON.stringify({ vkmRestorehostUrl: hostUrl, vkmRestorehostSSO: hostSSO });
  // If this fails, the user has to enter the host.
  await clipboard.writeText(storedHost).catch(() => {});
  await services.UserPreferencesProvider.getInstance().clearAllUserPreferences();
  await clearStores();
}

/**
 * Offers to clear all stored data, which is the only way to repair it after certain Android upgrades. Returns false on
 * other phones.
 */
export function offerStorageReset(environment: UserEnvironment, done: () => void): boolean {
  if (!device.isAndroid()) return false;
  showAlert({ label: 'Continue', message: text, callback: () => void reset(environment).finally(done) });
  return true;
}

/** Returns the host that was stored before a reset, but only once. */
export async function takeHostOfReset(): Promise<UserEnvironment | undefined> {
  if (!device.isAndroid()) return undefined;
  const { clipboard } = Runtime.current.platform;
  try {
    const { vkmRestorehostUrl: hostUrl, vkmRestorehostSSO: hostSSO } = JSON.parse(await clipboard.readText());
    if (typeof hostUrl !== 'string') return undefined;
    await clipboard.writeText('.');
    return { hostUrl, hostSSO: hostSSO === true };
  } catch {
    // Usually, the clipboard contains something else, or nothing.
    return undefined;
  }
}
