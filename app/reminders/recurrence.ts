import { say } from '../i18n/recurrence.ts';
import { getTextLocale } from '../i18n/textLocale.ts';
import { findTranslation } from '../i18n/translate.ts';
import { FormattingService } from '../shell/formatting/formattingService.ts';
import type { Values } from '../templates/record.ts';
import { findEndDate, isSet, monthOf } from '../templates/seriesRule.ts';
import { findSeriesZone, toSeriesTime } from '../templates/seriesTime.ts';
import { readWholeDays } from '../templates/values/activityDates.ts';

const days = [
  ['RecurMonFlag', 'MON'],
  ['RecurTueFlag', 'TUES'],
  ['RecurWedFlag', 'WED'],
  ['RecurThuFlag', 'THUR'],
  ['RecurFriFlag', 'FRI'],
  ['RecurSatFlag', 'SAT'],
  ['RecurSunFlag', 'SUN'],
] as const;

/** Returns the name of a weekday. The server uses codes such as "MON" or "MONDAY". */
function getDayName(code: unknown): string {
  const start = String(code ?? '').toUpperCase();
  const day = days.find(([, key]) => start.startsWith(key.slice(0, 3)));
  return day ? say(`appointment.${day[1]}`) : String(code ?? '');
}

function getMonthName(code: unknown): string {
  const index = monthOf(code);
  if (index === undefined) return String(code ?? '');
  return new Intl.DateTimeFormat(getTextLocale(), { month: 'long', timeZone: 'UTC' }).format(Date.UTC(2026, index));
}

type Rule = readonly [name: string, ...values: unknown[]];

/**
 * Returns the name of the text for a recurrence rule, and the values of its placeholders. `frequency` is empty if it's
 * 1, because those texts have no placeholder for it.
 */
function findRule(values: Values, frequency: readonly unknown[]): Rule | undefined {
  const { RecurTypeCode, RecurDay: day, RecurPattern, RecurWeekday, RecurMonth } = values;
  const pattern = RecurPattern ? String(RecurPattern).toLowerCase() : '';
  switch (RecurTypeCode) {
    case 'DAILY':
      return ['DAILY_EVERYDAY', ...frequency];
    case 'WEEKLY': {
      const names = days.flatMap(([flag, key]) => (isSet(values[flag]) ? say(`appointment.${key}`) : []));
      return ['WEEKLY', ...frequency, names.join(', ')];
    }
    case 'MONTHLY':
      if (day) return ['MONTHLY_DAY', day, ...frequency];
      return pattern ? ['MONTHLY_WEEK_DAY', pattern, getDayName(RecurWeekday), ...frequency] : undefined;
    case 'YEARLY':
      if (day) return ['YEARLY', ...frequency, getMonthName(RecurMonth), day];
      return pattern
        ? ['YEARLY_PATTERN', ...frequency, pattern, getDayName(RecurWeekday), getMonthName(RecurMonth)]
        : undefined;
    default:
      return undefined;
  }
}

function describe(values: Values): string {
  if (values.RecurTypeCode === 'DAILY' && !isSet(values.RecurEveryOptionFlag))
    return say('appointment.RECUR_DAILY_WEEKDAY');
  const isEveryTime = Number(values.RecurFrequency) === 1;
  const [name, ...placeholders] = findRule(values, isEveryTime ? [] : [values.RecurFrequency]) ?? [];
  const key = `appointment.RECUR_${name}_${isEveryTime ? 'SINGULAR' : 'PLURAL'}`;
  return findTranslation(key, ...placeholders) ?? '';
}

const nameTimeZone = (timeZone: string) =>
  new Intl.DateTimeFormat(getTextLocale(), { timeZone, timeZoneName: 'longGeneric' })
    .formatToParts()
    .find(({ type }) => type === 'timeZoneName')?.value ?? timeZone;

/** Returns the times of a series as clocks show them where it was planned, and the name of that time zone if needed. */
function readTimes(series: Values) {
  const { ActivityStartDate, ActivityEndDate, AllDayFlag } = readWholeDays('appointments', series);
  const times = [ActivityStartDate, ActivityEndDate];
  const timeZone = findSeriesZone(series);
  const moments = times.map((time) => new Date(String(time)));
  const clocks = moments.map((moment) => toSeriesTime(moment, timeZone));
  const isForeign = timeZone && clocks[0]?.getTime() !== moments[0]?.getTime();
  const [start, end] = isForeign ? clocks : times;
  return { start, end, isWholeDay: AllDayFlag === true, note: isForeign ? ` (${nameTimeZone(timeZone)})` : '' };
}

/** Describes how often an appointment recurs, and the period in which it does. Empty if its rule is incomplete. */
export function generateApptRecurPattern(values: Values): readonly string[] {
  const description = describe(values);
  if (!description) return [];
  const service = FormattingService.getInstance();
  const { start, end, isWholeDay, note } = readTimes(values);
  const rule = { values, start: new Date(String(start)), frequency: Math.max(1, Number(values.RecurFrequency) || 1) };
  // The rule may not include the day of the start.
  const firstDay = service.formatAppointmentLongDate(findEndDate(rule, 1));
  // Undefined for a series that ends after a number of appointments.
  const lastDay = values.RecurEndDate ? service.formatAppointmentLongDate(values.RecurEndDate) : undefined;
  if (isWholeDay) {
    const range = lastDay
      ? say('appointment.ALL_DAY_STARTING_UNTIL', firstDay, lastDay)
      : say('appointment.ALL_DAY_STARTING', firstDay);
    return [description, range];
  }
  const hours = [service.formatAppointmentHour(start), service.formatAppointmentHour(end)];
  const range = lastDay
    ? say('appointment.STARTING_UNTIL_FROM_TO', firstDay, lastDay, ...hours)
    : say('appointment.STARTING_FROM_TO', firstDay, ...hours);
  return [description, range + note];
}
