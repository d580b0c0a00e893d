export const strings = {
  currentText: 'Today',
  weekText: 'Week',
  prevText: 'Back',
  nextText: 'Next',
  picker: 'Choose a date',
  datePicker: 'Calendar',
  tooltipCalendar: 'Choose a date',
};
