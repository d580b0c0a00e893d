import { device, log } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { LocalAuthManager } from './localAuthManager.ts';
import { errorCodeOf } from './signInError.ts';

export type BiometricType =
  | typeof Constants.BIOMETRIC_TYPE_FINGERPRINT
  | typeof Constants.BIOMETRIC_TYPE_TOUCH
  | typeof Constants.BIOMETRIC_TYPE_FACE;

/** What the phone knows its user by. Undefined when they have set up nothing, or the phone does not tell. */
export async function findBiometricType(): Promise<BiometricType | undefined> {
  try {
    const support = await LocalAuthManager.getLocalAuthSupportInfo();
    if (support[Constants.IDM_BIOMETRIC_INSTANCE] !== Constants.BIOMETRIC_ENROLLED) return undefined;
    if (support[Constants.IDM_FINGERPRINT_INSTANCE] !== Constants.FINGERPRINT_ENROLLED) {
      return Constants.BIOMETRIC_TYPE_FACE;
    }
    return device.isIOS() ? Constants.BIOMETRIC_TYPE_TOUCH : Constants.BIOMETRIC_TYPE_FINGERPRINT;
  } catch (error) {
    log.VKCoreLogger.getLogger().error('The phone does not tell its ways to know the user', errorCodeOf(error));
    return undefined;
  }
}
