import { topic } from './translate.ts';

/** Texts for links that would interrupt the user's work, or that lead nowhere. */
export const say = topic({
  deepLink: {
    LEAVE_TITLE: 'Sign in at {0}?',
    LEAVE: 'A link wants you to sign in there. You leave what you are doing now.',
    LEAVE_UNSENT: 'A link wants you to sign in there. You leave what you are doing now. Changes not sent yet: {0}.',
    SIGN_IN: 'Go to sign-in',
    STAY: 'Stay here',
    UNKNOWN: 'This link leads to a kind of record that this app does not know.',
  },
});
