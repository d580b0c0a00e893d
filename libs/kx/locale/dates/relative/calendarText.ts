import { dateTimeFormatter, relativeTimeFormatter } from '../formatters.ts';

/** Wall times are shown as they are. */
const format = (locale: string, options: Intl.DateTimeFormatOptions, wallTime: number) =>
  dateTimeFormatter(locale, { ...options, timeZone: 'UTC' }).format(wallTime);

/** What stands between a date and a time: " at ". */
function separator(locale: string, wallTime: number): string {
  const date = format(locale, { dateStyle: 'long' }, wallTime);
  const time = format(locale, { timeStyle: 'short' }, wallTime);
  const both = format(locale, { dateStyle: 'long', timeStyle: 'short' }, wallTime);
  // Some put the time first, or more text behind it.
  return both.startsWith(date) && both.endsWith(time) ? both.slice(date.length, -time.length) : ' ';
}

/** "tomorrow at 3:00 PM", "Thursday at 3:00 PM", or only the date of what is further away or longer past. */
export function calendarText(locale: string, days: number, wallTime: number, dateOnly: boolean): string {
  if (days < -1 || days > 6) return format(locale, { year: 'numeric', month: 'numeric', day: 'numeric' }, wallTime);
  const day =
    days > 1
      ? format(locale, { weekday: 'long' }, wallTime)
      : relativeTimeFormatter(locale, { numeric: 'auto' }).format(days, 'day');
  if (dateOnly) return day;
  const time = format(locale, { hour: 'numeric', minute: 'numeric' }, wallTime);
  return `${day}${separator(locale, wallTime)}${time}`;
}
