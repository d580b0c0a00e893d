import type { Records, ResourceSeed } from './records.ts';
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

/** Returns when the appointments of a series begin. Their local time stays the same in summer and winter. */
export function startsOf(series: JsonObject): readonly Date[] {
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

const timeAttributes = ['ActivityStartDate', 'ActivityEndDate'];
const belongsToRule = (name: string) => name.startsWith('Recur') || timeAttributes.includes(name);
const toServerTime = (date: Date) => `${date.toISOString().slice(0, 19)}+00:00`;

function createAppointments(series: JsonObject, activities: Records): void {
  const duration = Date.parse(String(series.ActivityEndDate)) - Date.parse(String(series.ActivityStartDate));
  const commonValues = Object.entries(series).filter(
    ([name]) => !belongsToRule(name) && !['ConflictId', 'ActivityNumber'].includes(name),
  );
  for (const start of startsOf(series)) {
    activities.create({
      ...Object.fromEntries(commonValues),
      RecurRecType: 'I',
      RecurSeriesId: series[activities.keyName] ?? null,
      ActivityStartDate: toServerTime(start),
      ActivityEndDate: toServerTime(new Date(start.getTime() + (duration || 0))),
    });
  }
}

/**
 * Updates the appointments of a series when the record of the series changes. A new rule replaces all of them,
 * including those that were moved or deleted. Other changes are copied to the existing appointments.
 */
export const updateSeriesAppointments: NonNullable<ResourceSeed['updateOthers']> = ({ before, after }, find) => {
  const activities = find('activities');
  const series = after ?? before;
  if (!activities || !series || ![before, after].some((record) => record?.RecurRecType === 'S')) return;
  const changedAttributes = Object.keys(after ?? {}).filter(
    (name) => JSON.stringify(after?.[name]) !== JSON.stringify(before?.[name]),
  );
  const appointments = activities.all.filter(({ RecurSeriesId }) => RecurSeriesId === series[activities.keyName]);
  if (after && before && !changedAttributes.some(belongsToRule)) {
    const values = Object.fromEntries(
      changedAttributes.filter((name) => name !== 'LastUpdateDate').map((name) => [name, after[name] ?? null]),
    );
    for (const appointment of appointments) activities.update(appointment, values);
    return;
  }
  for (const appointment of appointments) activities.delete(appointment);
  if (after?.RecurRecType === 'S') createAppointments(after, activities);
};
