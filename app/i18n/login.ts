import { say as commonTexts } from './common.ts';
import { extendTopics } from './translate.ts';

/** Texts of the sign-in, visible and for screen readers. */
export const say = extendTopics([commonTexts], {
  login: {
    SIGN_IN: 'Sign in',
    CHANGE_HOST: 'Change',
    KEEP_HOST: 'Back',
    USER_NAME: 'User name',
    PASSWORD: 'Password',
    SHOW_PASSWORD: 'Show password',
    HIDE_PASSWORD: 'Hide password',
    USE_COMPANY_SIGN_IN: 'Use your company sign-in',
    CHECKING: 'Checking…',
    CONTINUE: 'Continue',
    LOGIN_INVALID_CREDENTIALS: 'Wrong user name or password. Check both and try again.',

    EULA_TITLE: 'Before you start',
    EULA_HINT: 'Read and accept the license agreement.',
    EULA_ACCEPT: 'Accept',
    EULA_DECLINE: 'Decline',
    EULA_NEEDED: 'Accept the agreement to use the app.',

    HOST_TITLE: 'Your CRM server',
    HOST_HINT: 'Enter the address where you open your company’s CRM in a browser.',
    HOST_LABEL: 'Address',
    HOST_INFO_TEXT_HEAD: 'Where to find the address',
    HOST_INFO_TEXT_BODY:
      'Open your company’s CRM in a browser. The address is the part between “https://” and the next slash. You can also ask your administrator.',
    HOST_INFO_BUTTON_LABEL: 'Got it',
    HOST_INVALID: '{0} isn’t a CRM server you can sign in to. Check the address.',
    HOST_UNTRUSTED: '{0} can’t prove that it’s your company’s server. Check the address or ask your administrator.',
    HOST_SILENT: '{0} isn’t responding. Check the address and try again.',
    HOST_IN_TROUBLE: '{0} can’t sign you in right now. Try again in a few minutes.',

    LINK_TITLE: 'Sign in at {0}?',
    LINK_TEXT:
      'A link asks you to sign in to this server. Continue only if your company gave you the link, because the server will get your password.',
    LINK_TEXT_LEAVE:
      'A link asks you to leave {0} and sign in to another server. Continue only if your company gave you the link. Records on this phone will be deleted, except pending changes, which will sync after you sign in to {0} again.',
    LINK_ACCEPT: 'Continue',
    LINK_DECLINE: 'Ignore link',

    NO_STORAGE_TITLE: 'Your browser can’t store data',
    NO_STORAGE_TEXT:
      'The app stores your work on this device so that you can use it offline. Allow cookies and site data for {0} in your browser’s settings, then try again.',
    NO_STORAGE_RETRY: 'Try again',

    UNABLE_TO_SIGN_IN: 'You can’t sign in right now',
    OFFLINE_FIRST_LOGIN: 'You’re offline. Connect to the internet to sign in.',
    WORK_OFFLINE: 'Work offline',
    EXPORT_LOG: 'Export app log for support',

    AUTH_TITLE: 'How do you sign in?',
    AUTH_HINT: 'If you’re not sure, ask your administrator.',
    AUTH_BASIC: 'User name and password',
    AUTH_COMPANY: 'Company sign-in',
    AUTH_CODE: 'Scan a QR code',
    AUTH_PIN: 'PIN or {0}',
    TOO_MANY_ATTEMPTS: 'Too many wrong attempts. Check your user name and password before you try again.',
    QR_NOT_RECOGNIZED: 'This isn’t a sign-in code',
    INVALID_QR_CODE: 'Ask your administrator for your company’s sign-in code.',

    BIOMETRIC: 'Sign in faster',
    BIOMETRIC_HINT: 'Next time, open the app with {0} instead of your password.',
    BIOMETRIC_SET_UP: 'Set up',
    BIOMETRIC_SKIP: 'Not now',
    FINGERPRINT_NAME: 'your fingerprint',
    TOUCH_ID_NAME: 'Touch ID',
    FACE_ID_NAME: 'Face ID',
    BIOMETRIC_NAME: 'your fingerprint or face',
    PIN_SET_UP: 'Choose a PIN',
    PIN_SET_UP_HINT: 'Use it to open the app if {0} doesn’t work.',
    PIN_CONFIRM: 'Enter the PIN again',
    PIN_MISMATCH: 'The PINs don’t match.',
    PIN_CHANGE: 'Choose another PIN',
    PIN_ENTER: 'Enter your PIN',
    PIN_ENTER_HINT: 'Use the PIN you chose for this app.',
    PIN_WRONG: 'Wrong PIN. After several wrong attempts, you’ll have to wait longer each time.',
    PHONE_FORGOT: 'Your saved sign-in no longer works on this phone. Sign in another way.',
    PIN_WRONG_TOO_OFTEN: 'Too many wrong PINs. Sign in another way.',
    SETUP_COMPLETE: 'All set',
    SETUP_COMPLETE_HINT: 'You can now open the app with {0}.',

    AGAIN_TITLE: 'Enter your password again',
    AGAIN_TEXT: 'Your session on {0} has ended. To continue, enter the password for {1}. Your work is safe.',
    AGAIN_WRONG: 'Wrong password.',
    AGAIN_GO_ON: 'Continue',
    AGAIN_LATER: 'Not now',
  },
  errorMessages: {
    OAUTH_SETUP_FAILED: 'Couldn’t switch to your company’s new sign-in. Sign in as before.',
  },
  accessibility: {
    acceptLegalTerms: 'License agreement',
    hostAddressInput: 'Address of your CRM server',
    basicAuth: 'Sign in with user name and password',
    setUpPin: 'Choose a PIN',
    setUpComplete: 'Setup complete',
    pinDigit: 'Digit {0} of {1}',
  },
});
