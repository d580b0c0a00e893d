export const strings = {
  currentTimeText: 'Now',
  hour: 'Hour',
  minute: 'Minute',
  meridian: 'Morning or afternoon',
  done: 'Done',
  cancel: 'Cancel',
  tooltipCalendarTime: 'Choose a date and time',
};
