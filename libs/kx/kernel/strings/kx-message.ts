export const strings = {
  fatal: 'Fatal',
  error: 'Error',
  warning: 'Warning',
  info: 'Info',
  confirmation: 'Confirmation',
};
