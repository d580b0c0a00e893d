/**
 * Headings for five kinds of message, from fatal error to confirmation.
 */
export const strings = {
  fatal: 'Fatal error',
  error: 'Error',
  warning: 'Warning',
  info: 'Information',
  confirmation: 'Done',
};
