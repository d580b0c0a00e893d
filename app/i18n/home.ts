/** What the home page says. */
export const home = {
  home: {
    GREETING_MORNING: 'Morning, {0}',
    GREETING_AFTERNOON: 'Afternoon, {0}',
    GREETING_EVENING: 'Evening, {0}',
    SIGNED_IN: 'Signed in',
    SETTINGS: 'Settings and sign-out',
    STARTING: 'Your day is on its way',
    BOOTSTRAP_ERROR_TITLE: 'The app could not start',
    BOOTSTRAP_ERROR: 'Your server gave no usable answer. What you saved is safe.',
    TRY_AGAIN: 'Try again',
    SIGN_IN_AGAIN: 'Back to sign-in',
  },
};
