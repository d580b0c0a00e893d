import { device, log, Runtime } from 'vkcore';
import { readMailClient } from '../config/mailClient.ts';
import { type DeviceActionKind, deviceAddress } from '../device/deviceAddress.ts';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { textOf } from './texts.ts';

/** Opens the phone's dialler, messages or mail, and tells whether it did. Where it cannot, the user is told. */
export async function openDeviceAction(
  kind: DeviceActionKind,
  target: string | undefined,
  extra = '',
): Promise<boolean> {
  if (!target) return false;
  try {
    const facts = { isIOS: device.isIOS(), mailClient: kind === 'email' ? await readMailClient() : '' };
    await Runtime.current.platform.links.openExternal(deviceAddress(kind, target, extra, facts));
    return true;
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`No app was opened for "${kind}": `, error);
    showAlert({ title: textOf('errorMessages.ERROR_TITLE'), message: textOf('errorMessages.NO_APP_FOR_ACTION') });
    return false;
  }
}
