/** What the user reads and hears while signing in. */
export const login = {
  login: {
    SIGN_IN: 'Sign in',
    CHANGE_HOST: 'Change',
    USER_NAME: 'User name',
    PASSWORD: 'Password',
    SHOW_PASSWORD: 'Show password',
    HIDE_PASSWORD: 'Hide password',
    CHECKING: 'Checking …',
    CONTINUE: 'Continue',
    LOGIN_INVALID_CREDENTIALS: 'User name or password is wrong. Check both, then sign in again.',
    HOST_TITLE: 'Your CRM server',
    HOST_HINT: 'The address at which you open your company’s CRM in a browser.',
    HOST_LABEL: 'Address',
    HOST_INVALID: 'This is no address of a server. Enter one like {0}.',
    HOST_SILENT: '{0} gives no answer. Check the address, then try again.',
    HOST_IN_TROUBLE: '{0} can’t sign you in right now. Try again in a few minutes.',
    UNABLE_TO_SIGN_IN: 'You can’t sign in now',
    OFFLINE_FIRST_LOGIN: 'You are offline. Connect to the internet, then sign in.',
  },
};
