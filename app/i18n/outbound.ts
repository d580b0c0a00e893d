import { topic } from './translate.ts';

/** Asks whether to log a call, message or email that the user made outside the app. */
export const say = topic({
  outbound: {
    LOG_CALL: 'Log this call?',
    LOG_TEXT: 'Log this message?',
    LOG_EMAIL: 'Log this email?',
    LOG: 'Log',
    SKIP: 'Not now',
  },
});
