/**
 * English texts for choosing a time and confirming or cancelling it.
 */
export const strings = {
  currentTimeText: 'Now',
  hour: 'Hour',
  minute: 'Minute',
  meridian: 'AM or PM',
  cancelText: 'Cancel',
  okText: 'OK',
  tooltipTime: 'Choose a time',
};
