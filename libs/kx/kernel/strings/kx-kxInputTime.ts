export const strings = {
  currentTimeText: 'Now',
  hour: 'Hour',
  minute: 'Minute',
  meridian: 'Morning or afternoon',
  cancelText: 'Cancel',
  okText: 'OK',
  tooltipTime: 'Choose a time',
};
