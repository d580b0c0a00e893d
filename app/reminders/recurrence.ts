import { say } from '../i18n/recurrence.ts';
import { getTextLocale } from '../i18n/textLocale.ts';
import { findTranslation } from '../i18n/translate.ts';
import { FormattingService } from '../shell/formatting/formattingService.ts';
import type { Values } from '../templates/record.ts';

const days = [
  ['RecurMonFlag', 'MON'],
  ['RecurTueFlag', 'TUES'],
  ['RecurWedFlag', 'WED'],
  ['RecurThuFlag', 'THUR'],
  ['RecurFriFlag', 'FRI'],
  ['RecurSatFlag', 'SAT'],
  ['RecurSunFlag', 'SUN'],
] as const;

/** Companies and layouts write flags in several ways. */
export const isSet = (flag: unknown) => flag === true || flag === 'true' || flag === 'Y';

/** The server's codes begin as the English names do, "MON" as well as "MONDAY". */
function nameDay(code: unknown): string {
  const start = String(code ?? '').toUpperCase();
  const day = days.find(([, key]) => start.startsWith(key.slice(0, 3)));
  return day ? say(`appointment.${day[1]}`) : String(code ?? '');
}

const months = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC'];

/** From 0 to 11, by its number or its English name. */
export function monthOf(code: unknown): number | undefined {
  const text = String(code ?? '').toUpperCase();
  const index = /^\d+$/.test(text) ? Number(text) - 1 : months.indexOf(text.slice(0, 3));
  return months[index] ? index : undefined;
}

function nameMonth(code: unknown): string {
  const index = monthOf(code);
  if (index === undefined) return String(code ?? '');
  return new Intl.DateTimeFormat(getTextLocale(), { month: 'long', timeZone: 'UTC' }).format(Date.UTC(2026, index));
}

type Rule = readonly [name: string, ...values: unknown[]];

/** What the rule of a series is called, and what it says. The frequency comes where its text has it. */
function findRule(values: Values, often: readonly unknown[]): Rule | undefined {
  const { RecurTypeCode, RecurDay: day, RecurPattern, RecurWeekday, RecurMonth } = values;
  const pattern = RecurPattern ? String(RecurPattern).toLowerCase() : '';
  switch (RecurTypeCode) {
    case 'DAILY':
      return ['DAILY_EVERYDAY', ...often];
    case 'WEEKLY': {
      const names = days.flatMap(([flag, key]) => (isSet(values[flag]) ? say(`appointment.${key}`) : []));
      return ['WEEKLY', ...often, names.join(', ')];
    }
    case 'MONTHLY':
      if (day) return ['MONTHLY_DAY', day, ...often];
      return pattern ? ['MONTHLY_WEEK_DAY', pattern, nameDay(RecurWeekday), ...often] : undefined;
    case 'YEARLY':
      if (day) return ['YEARLY', ...often, nameMonth(RecurMonth), day];
      return pattern ? ['YEARLY_PATTERN', ...often, pattern, nameDay(RecurWeekday), nameMonth(RecurMonth)] : undefined;
    default:
      return undefined;
  }
}

function describe(values: Values): string {
  if (values.RecurTypeCode === 'DAILY' && !isSet(values.RecurEveryOptionFlag))
    return say('appointment.RECUR_DAILY_WEEKDAY');
  const isEach = Number(values.RecurFrequency) === 1;
  const [name, ...facts] = findRule(values, isEach ? [] : [values.RecurFrequency]) ?? [];
  const key = `appointment.RECUR_${name}_${isEach ? 'SINGULAR' : 'PLURAL'}`;
  return findTranslation(key, ...facts) ?? '';
}

/** How an appointment recurs, and from when until when. Empty when its rule says nothing. */
export function generateApptRecurPattern(values: Values): readonly string[] {
  const description = describe(values);
  if (!description) return [];
  const service = FormattingService.getInstance();
  const { ActivityStartDate: start, ActivityEndDate: end, RecurEndDate: last } = values;
  const firstDay = service.formatAppointmentLongDate(start);
  const hours = [service.formatAppointmentHour(start), service.formatAppointmentHour(end)];
  // A series may end after a number of appointments instead.
  const range = last
    ? say('appointment.STARTING_UNTIL_FROM_TO', firstDay, service.formatAppointmentLongDate(last), ...hours)
    : say('appointment.STARTING_FROM_TO', firstDay, ...hours);
  return [description, range];
}
