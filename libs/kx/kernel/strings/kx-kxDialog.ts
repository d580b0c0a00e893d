/**
 * The English label of the icon that closes a dialog.
 */
export const strings = {
  labelCloseIcon: 'Close',
};
