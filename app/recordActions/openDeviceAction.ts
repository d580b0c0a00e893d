import { device, log, Runtime } from 'vkcore';
import { readMailClient } from '../config/mailClient.ts';
import { type DeviceActionKind, deviceAddress } from '../device/deviceAddress.ts';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';

/** Opens the phone's app for calls, messages or email. Returns whether that worked. If not, the user is informed. */
export async function openDeviceAction(
  kind: DeviceActionKind,
  target: string | undefined,
  query = '',
): Promise<boolean> {
  if (!target) return false;
  try {
    const deviceFacts = { isIOS: device.isIOS(), mailClient: kind === 'email' ? await readMailClient() : '' };
    await Runtime.current.platform.links.openExternal(deviceAddress(kind, target, query, deviceFacts));
    return true;
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`Failed to open an app for "${kind}": `, error);
    showAlert({ title: say('errorMessages.ERROR_TITLE'), message: say('errorMessages.NO_APP_FOR_ACTION') });
    return false;
  }
}
