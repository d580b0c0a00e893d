import { device, log } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { LocalAuthManager } from './localAuthManager.ts';
import { errorCodeOf } from './signInError.ts';

export type BiometricType =
  | typeof Constants.BIOMETRIC_TYPE_FINGERPRINT
  | typeof Constants.BIOMETRIC_TYPE_TOUCH
  | typeof Constants.BIOMETRIC_TYPE_FACE;

/**
 * Returns the biometric method that the user has set up on the phone. Undefined if there is none, or the phone can't
 * tell.
 */
export async function findBiometricType(): Promise<BiometricType | undefined> {
  try {
    const support = await LocalAuthManager.getLocalAuthSupportInfo();
    if (support[Constants.IDM_BIOMETRIC_INSTANCE] !== Constants.BIOMETRIC_ENROLLED) return undefined;
    if (support[Constants.IDM_FINGERPRINT_INSTANCE] !== Constants.FINGERPRINT_ENROLLED) {
      return Constants.BIOMETRIC_TYPE_FACE;
    }
    return device.isIOS() ? Constants.BIOMETRIC_TYPE_TOUCH : Constants.BIOMETRIC_TYPE_FINGERPRINT;
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read the biometric methods of the phone: ', errorCodeOf(error));
    return undefined;
  }
}
