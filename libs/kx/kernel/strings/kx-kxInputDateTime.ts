/**
 * English texts for choosing a date together with a time.
 */
export const strings = {
  currentTimeText: 'Now',
  hour: 'Hour',
  minute: 'Minute',
  meridian: 'AM or PM',
  done: 'Done',
  cancel: 'Cancel',
  tooltipCalendarTime: 'Choose a date and time',
};
