import { topic } from './translate.ts';

/** Texts for links that would interrupt the user's work, or that lead nowhere. */
export const say = topic({
  deepLink: {
    LEAVE_TITLE: 'Sign in at {0}?',
    LEAVE: 'A link asks you to sign in to this server. You’ll leave what you’re doing now.',
    LEAVE_UNSENT:
      'A link asks you to sign in to this server. You’ll leave what you’re doing now. Records with pending changes: {0}. The changes stay on this phone and will sync after you sign in to your current server again.',
    SIGN_IN: 'Sign in',
    STAY: 'Stay here',
    UNKNOWN: 'This app can’t open links to this type of record.',
  },
});
