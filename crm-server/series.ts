import type { Json, JsonObject } from './route.ts';
import { toTimeZone } from './timeZones.ts';

const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;
const months = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC'];
const ordinals = ['FIRST', 'SECOND', 'THIRD', 'FOURTH'];

const maxAppointments = 500;
const dayLength = 86_400_000;

const isTrue = (value: Json | undefined) => value === true || value === 'true' || value === 'Y';

/** Returns what the clock shows at a moment, stored as if it were UTC. Without a time zone, it's the server's clock. */
const toWall = (moment: Date, timeZone: string | undefined) =>
  new Date(`${moment.toLocaleString('sv', { timeZone }).replace(' ', 'T')}Z`);

/** Returns the moment at which the clock shows this time. */
function fromWall(wall: Date, timeZone: string | undefined): Date {
  const offsetAt = (moment: number) => toWall(new Date(moment), timeZone).getTime() - moment;
  // The first offset can be wrong in the night when the clocks change, so it's calculated again for the result.
  const time = wall.getTime();
  return new Date(time - offsetAt(time - offsetAt(time)));
}

/** Whole days are stored in UTC, and are the same in every time zone. */
const findTimeZone = ({ ActivityStartDate: start = null, ActivityEndDate: end = null, RecurTimeZone }: JsonObject) =>
  /T00:00:00/.test(String(start)) && /T23:59:59/.test(String(end)) ? 'UTC' : toTimeZone(RecurTimeZone);

const dayNumberOf = (day: Date) => Math.floor(day.getTime() / dayLength);

/** Returns a function that numbers the days of a series, in its own time zone. */
export function numberDays(series: JsonObject): (moment: number) => number {
  const timeZone = findTimeZone(series);
  return (moment) => dayNumberOf(toWall(new Date(moment), timeZone));
}

/** Series with the same rhythm have equally many appointments in each period. */
export function describeRhythm(series: JsonObject): string {
  const { RecurTypeCode: type = null, RecurFrequency, RecurEveryOptionFlag } = series;
  const weekdayCount = weekdays.filter((day) => isTrue(series[`Recur${day}Flag`])).length;
  const detail = type === 'WEEKLY' ? weekdayCount : type === 'DAILY' && isTrue(RecurEveryOptionFlag);
  return JSON.stringify([type, Math.max(1, Number(RecurFrequency) || 1), detail]);
}

/** Whether the rule includes this day of its month. If a month is too short for the rule's day, its last day counts. */
function isDayOfMonth(day: Date, { RecurDay, RecurPattern, RecurWeekday }: JsonObject): boolean {
  const [year, month] = [day.getUTCFullYear(), day.getUTCMonth()];
  const daysInMonth = new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
  if (RecurDay) return day.getUTCDate() === Math.min(Number(RecurDay), daysInMonth);
  const isMatch = (date: number) => {
    const weekday = new Date(Date.UTC(year, month, date)).getUTCDay();
    const isWeekend = weekday === 0 || weekday === 6;
    if (RecurWeekday === 'DAY') return true;
    if (RecurWeekday === 'WEEKDAY') return !isWeekend;
    if (RecurWeekday === 'WEEKENDDAY') return isWeekend;
    return String(RecurWeekday).startsWith(weekdays[weekday]?.toUpperCase() ?? '?');
  };
  const dates = Array.from({ length: daysInMonth }, (_, index) => index + 1).filter(isMatch);
  const position = ordinals.indexOf(String(RecurPattern));
  return day.getUTCDate() === dates.at(position);
}

function isInSeries(day: Date, start: Date, series: JsonObject): boolean {
  const interval = Math.max(1, Number(series.RecurFrequency) || 1);
  const daysSinceStart = dayNumberOf(day) - dayNumberOf(start);
  const yearsSinceStart = day.getUTCFullYear() - start.getUTCFullYear();
  switch (series.RecurTypeCode) {
    case 'DAILY':
      return isTrue(series.RecurEveryOptionFlag) ? daysSinceStart % interval === 0 : day.getUTCDay() % 6 !== 0;
    case 'WEEKLY':
      return (
        Math.floor((daysSinceStart + start.getUTCDay()) / 7) % interval === 0 &&
        isTrue(series[`Recur${weekdays[day.getUTCDay()]}Flag`])
      );
    case 'MONTHLY':
      return (
        (yearsSinceStart * 12 + day.getUTCMonth() - start.getUTCMonth()) % interval === 0 && isDayOfMonth(day, series)
      );
    case 'YEARLY': {
      const name = String(series.RecurMonth ?? '');
      const month = /^\d+$/.test(name) ? Number(name) - 1 : months.indexOf(name.slice(0, 3).toUpperCase());
      return yearsSinceStart % interval === 0 && day.getUTCMonth() === month && isDayOfMonth(day, series);
    }
    default:
      return false;
  }
}

/**
 * Returns when the appointments of a series begin. Their local time stays the same in summer and winter. If the user no
 * longer wants it to repeat, only the first appointment remains.
 */
export function startsOf(series: JsonObject): readonly Date[] {
  if (!series.RecurTypeCode) return [new Date(String(series.ActivityStartDate))];
  const timeZone = findTimeZone(series);
  const start = toWall(new Date(String(series.ActivityStartDate)), timeZone);
  const count = Number(series.RecurNumberOfInstances) || maxAppointments;
  const endDate = series.RecurEndDate ? String(series.RecurEndDate) : '';
  const lastDay = /^\d{4}-\d\d-\d\d$/.test(endDate) ? new Date(endDate) : toWall(new Date(endDate), timeZone);
  const lastDayNumber = endDate ? dayNumberOf(lastDay) : Number.POSITIVE_INFINITY;
  const starts: Date[] = [];
  // Searches 60 years. The gap between two appointments is at most 366 days times the rule's frequency.
  for (
    let daysSinceStart = 0;
    daysSinceStart < 366 * 60 && starts.length < Math.min(count, maxAppointments);
    daysSinceStart++
  ) {
    const day = new Date(start.getTime() + daysSinceStart * dayLength);
    if (dayNumberOf(day) > lastDayNumber) break;
    if (isInSeries(day, start, series)) starts.push(fromWall(day, timeZone));
  }
  return starts;
}
