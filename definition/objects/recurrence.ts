import { type Attribute, choice, code, date, key, right, whole } from '../authoring/attributes.ts';

/** Only the form of appointments knows what to make of these. */
const hidden = (attribute: Attribute): Attribute => ({ ...attribute, display: 'none' });

/** In the order of the form, which shows those that the chosen rule needs. */
const rule = {
  RecurTypeCode: hidden(choice('Repeats', 'RECURRENCE')),
  RecurFrequency: hidden(whole('Every')),
  RecurMonth: hidden(choice('Month', 'MONTH')),
  RecurDay: hidden(whole('Day of the month')),
  RecurPattern: hidden(choice('Which one', 'RECURRENCE_PATTERN')),
  RecurWeekday: hidden(choice('Day', 'RECURRENCE_DAY')),
  RecurNumberOfInstances: hidden(whole('Number of appointments')),
  RecurEndDate: hidden(date('Last day')),
};

/** How an appointment recurs. */
export const recurrence = {
  /** "S" for the record of a whole series, "I" for one of its appointments. */
  RecurRecType: code('Kind of recurrence'),
  RecurSeriesId: key('Series'),
  ...rule,
  /** Every so many days, or every weekday. For months and years, on a day's number or by a pattern. */
  RecurEveryOptionFlag: code('Way of counting'),
  RecurSunFlag: right('Sunday'),
  RecurMonFlag: right('Monday'),
  RecurTueFlag: right('Tuesday'),
  RecurWedFlag: right('Wednesday'),
  RecurThuFlag: right('Thursday'),
  RecurFriFlag: right('Friday'),
  RecurSatFlag: right('Saturday'),
};

export const recurrenceForm = Object.keys(rule);
