import type { Records, ResourceSeed } from './records.ts';
import type { Json, JsonObject } from './route.ts';

const week = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;
const months = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC'];
const places = ['FIRST', 'SECOND', 'THIRD', 'FOURTH'];

const longest = 500;
const dayLength = 86_400_000;

const isTrue = (value: Json | undefined) => value === true || value === 'true' || value === 'Y';
/** Numbers the days as if each had 24 hours. */
const numberOf = (day: Date) => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate()) / dayLength;
const addDays = (moment: Date, days: number) =>
  new Date(
    moment.getFullYear(),
    moment.getMonth(),
    moment.getDate() + days,
    moment.getHours(),
    moment.getMinutes(),
    moment.getSeconds(),
  );

/** Whether the rule includes this day of its month. If a month is too short for the rule's day, its last day counts. */
function isDayOfMonth(day: Date, { RecurDay, RecurPattern, RecurWeekday }: JsonObject): boolean {
  const length = new Date(day.getFullYear(), day.getMonth() + 1, 0).getDate();
  if (RecurDay) return day.getDate() === Math.min(Number(RecurDay), length);
  const isMatch = (date: number) => {
    const weekday = new Date(day.getFullYear(), day.getMonth(), date).getDay();
    const isWeekend = weekday === 0 || weekday === 6;
    if (RecurWeekday === 'DAY') return true;
    if (RecurWeekday === 'WEEKDAY') return !isWeekend;
    if (RecurWeekday === 'WEEKENDDAY') return isWeekend;
    return String(RecurWeekday).startsWith(week[weekday]?.toUpperCase() ?? '?');
  };
  const dates = Array.from({ length }, (_, index) => index + 1).filter(isMatch);
  const position = places.indexOf(String(RecurPattern));
  return day.getDate() === dates.at(position);
}

function isInSeries(day: Date, start: Date, series: JsonObject): boolean {
  const every = Math.max(1, Number(series.RecurFrequency) || 1);
  const passed = numberOf(day) - numberOf(start);
  const years = day.getFullYear() - start.getFullYear();
  switch (series.RecurTypeCode) {
    case 'DAILY':
      return isTrue(series.RecurEveryOptionFlag) ? passed % every === 0 : day.getDay() % 6 !== 0;
    case 'WEEKLY':
      return (
        Math.floor((passed + start.getDay()) / 7) % every === 0 && isTrue(series[`Recur${week[day.getDay()]}Flag`])
      );
    case 'MONTHLY':
      return (years * 12 + day.getMonth() - start.getMonth()) % every === 0 && isDayOfMonth(day, series);
    case 'YEARLY': {
      const name = String(series.RecurMonth ?? '');
      const month = /^\d+$/.test(name) ? Number(name) - 1 : months.indexOf(name.slice(0, 3).toUpperCase());
      return years % every === 0 && day.getMonth() === month && isDayOfMonth(day, series);
    }
    default:
      return false;
  }
}

/** Returns when the appointments of a series begin. Their local time stays the same in summer and winter. */
export function startsOf(series: JsonObject): readonly Date[] {
  const start = new Date(String(series.ActivityStartDate));
  const count = Number(series.RecurNumberOfInstances) || longest;
  const last = series.RecurEndDate ? String(series.RecurEndDate) : '';
  const end = last
    ? numberOf(new Date(/^\d{4}-\d\d-\d\d$/.test(last) ? `${last}T12:00` : last))
    : Number.POSITIVE_INFINITY;
  const starts: Date[] = [];
  // Searches 60 years. The gap between two appointments is at most 366 days times the rule's frequency.
  for (let passed = 0; passed < 366 * 60 && starts.length < Math.min(count, longest); passed++) {
    const day = addDays(start, passed);
    if (numberOf(day) > end) break;
    if (isInSeries(day, start, series)) starts.push(day);
  }
  return starts;
}

const times = ['ActivityStartDate', 'ActivityEndDate'];
const isOfRule = (name: string) => name.startsWith('Recur') || times.includes(name);
const toServerTime = (date: Date) => `${date.toISOString().slice(0, 19)}+00:00`;

function createAppointments(series: JsonObject, activities: Records): void {
  const length = Date.parse(String(series.ActivityEndDate)) - Date.parse(String(series.ActivityStartDate));
  const common = Object.entries(series).filter(([name]) => !isOfRule(name) && name !== 'ConflictId');
  for (const start of startsOf(series)) {
    activities.create({
      ...Object.fromEntries(common),
      RecurRecType: 'I',
      RecurSeriesId: series[activities.keyName] ?? null,
      ActivityStartDate: toServerTime(start),
      ActivityEndDate: toServerTime(new Date(start.getTime() + (length || 0))),
    });
  }
}

/**
 * Updates the appointments of a series when the record of the series changes. A new rule replaces all of them,
 * including those that were moved or deleted. Other changes are copied to the existing appointments.
 */
export const followSeries: NonNullable<ResourceSeed['updateOthers']> = ({ before, after }, find) => {
  const activities = find('activities');
  const series = after ?? before;
  if (!activities || !series || ![before, after].some((record) => record?.RecurRecType === 'S')) return;
  const changed = Object.keys(after ?? {}).filter(
    (name) => JSON.stringify(after?.[name]) !== JSON.stringify(before?.[name]),
  );
  const current = activities.all.filter(({ RecurSeriesId }) => RecurSeriesId === series[activities.keyName]);
  if (after && before && !changed.some(isOfRule)) {
    const values = Object.fromEntries(
      changed.filter((name) => name !== 'LastUpdateDate').map((name) => [name, after[name] ?? null]),
    );
    for (const appointment of current) activities.update(appointment, values);
    return;
  }
  for (const appointment of current) activities.delete(appointment);
  if (after?.RecurRecType === 'S') createAppointments(after, activities);
};
