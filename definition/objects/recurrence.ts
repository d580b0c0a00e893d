import { type Attribute, choice, code, date, hiddenFlag, integer, key } from '../authoring/attributes.ts';

/** Hides an attribute on pages. Only the form of appointments can show it in a readable way. */
const hidden = (attribute: Attribute): Attribute => ({ ...attribute, display: 'none' });

/** In the order of the form, which only shows the attributes that the selected rule needs. */
const rule = {
  RecurTypeCode: hidden(choice('Repeats', 'RECURRENCE')),
  RecurFrequency: hidden(integer('Every')),
  RecurMonth: hidden(choice('Month', 'MONTH')),
  RecurDay: hidden(integer('Day of the month')),
  RecurPattern: hidden(choice('Which one', 'RECURRENCE_PATTERN')),
  RecurWeekday: hidden(choice('Day', 'RECURRENCE_DAY')),
  RecurNumberOfInstances: hidden(integer('Number of appointments')),
  RecurEndDate: hidden(date('Last day')),
};

export const recurrence = {
  /** "S" for the record of a series, "I" for one of its appointments. */
  RecurRecType: code('Kind of recurrence'),
  RecurSeriesId: key('Series'),
  ...rule,
  /**
   * Selects one of two rules. For days: every few days, or every weekday. For months and years: on a day of the month,
   * or by a pattern.
   */
  RecurEveryOptionFlag: code('Way of counting'),
  /** For example, "Europe/Dublin". All appointments of the series have the same local time there. */
  RecurTimeZone: code('Time zone'),
  RecurSunFlag: hiddenFlag('Sunday'),
  RecurMonFlag: hiddenFlag('Monday'),
  RecurTueFlag: hiddenFlag('Tuesday'),
  RecurWedFlag: hiddenFlag('Wednesday'),
  RecurThuFlag: hiddenFlag('Thursday'),
  RecurFriFlag: hiddenFlag('Friday'),
  RecurSatFlag: hiddenFlag('Saturday'),
};

export const recurrenceForm = Object.keys(rule);
