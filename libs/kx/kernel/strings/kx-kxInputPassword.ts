/**
 * English labels for the two states of a password's visibility.
 */
export const strings = { accessibleShowPassword: 'Show password', accessibleHidePassword: 'Hide password' };
