/** Used if the type of biometrics is unknown. */
export const BIOMETRIC = 'BIOMETRIC';
export const BIOMETRIC_TYPE_FINGERPRINT = 'FINGERPRINT';
export const BIOMETRIC_TYPE_TOUCH = 'TOUCH_ID';
export const BIOMETRIC_TYPE_FACE = 'FACE_ID';
/** Keys under which the phone reports its biometrics, and the value that means the user is enrolled. */
export const IDM_BIOMETRIC_INSTANCE = 'biometric';
export const BIOMETRIC_ENROLLED = 'Enrolled';
export const IDM_FINGERPRINT_INSTANCE = 'fingerprint';
export const FINGERPRINT_ENROLLED = 'Enrolled';
/** Reasons for asking for a PIN. */
export const CHALLENGE_SET_PIN = 'SetPin';
export const CHALLENGE_LOGIN = 'Login';
export const CHALLENGE_CHANGE_PIN = 'ChangePin';
export const SSO_AUTH_SELECTED = 'sso-auth-selected';
export const HOST_PAGE_DONE_BUTTON = 'host-page-done-button';
