import { topic } from './translate.ts';

/** Asks whether what the user did outside of the app is to be noted. */
export const say = topic({
  outbound: {
    LOG_CALL: 'Log this call?',
    LOG_TEXT: 'Log this message?',
    LOG_EMAIL: 'Log this e-mail?',
    LOG: 'Log it',
    SKIP: 'Not now',
  },
});
