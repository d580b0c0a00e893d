/**
 * English texts for choosing a date and moving through a calendar.
 */
export const strings = {
  currentText: 'Today',
  weekText: 'Week',
  prevText: 'Previous',
  nextText: 'Next',
  picker: 'Choose a date',
  datePicker: 'Calendar',
  tooltipCalendar: 'Choose a date',
};
