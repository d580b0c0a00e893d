/**
 * English texts for closing a message and naming its severity.
 */
export const strings = {
  labelCloseIcon: 'Close',
  categories: {
    fatal: 'Fatal error',
    error: 'Error',
    warning: 'Warning',
    info: 'Information',
    confirmation: 'Done',
  },
};
