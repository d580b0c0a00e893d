import type { Records, ResourceSeed } from './records.ts';
import type { Json, JsonObject } from './route.ts';

const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;
const months = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC'];
const ordinals = ['FIRST', 'SECOND', 'THIRD', 'FOURTH'];

const maxAppointments = 500;
const dayLength = 86_400_000;

const isTrue = (value: Json | undefined) => value === true || value === 'true' || value === 'Y';
/** Numbers the days as if each had 24 hours. */
const dayNumberOf = (day: Date) => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate()) / dayLength;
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
  const daysInMonth = new Date(day.getFullYear(), day.getMonth() + 1, 0).getDate();
  if (RecurDay) return day.getDate() === Math.min(Number(RecurDay), daysInMonth);
  const isMatch = (date: number) => {
    const weekday = new Date(day.getFullYear(), day.getMonth(), date).getDay();
    const isWeekend = weekday === 0 || weekday === 6;
    if (RecurWeekday === 'DAY') return true;
    if (RecurWeekday === 'WEEKDAY') return !isWeekend;
    if (RecurWeekday === 'WEEKENDDAY') return isWeekend;
    return String(RecurWeekday).startsWith(weekdays[weekday]?.toUpperCase() ?? '?');
  };
  const dates = Array.from({ length: daysInMonth }, (_, index) => index + 1).filter(isMatch);
  const position = ordinals.indexOf(String(RecurPattern));
  return day.getDate() === dates.at(position);
}

function isInSeries(day: Date, start: Date, series: JsonObject): boolean {
  const interval = Math.max(1, Number(series.RecurFrequency) || 1);
  const daysSinceStart = dayNumberOf(day) - dayNumberOf(start);
  const yearsSinceStart = day.getFullYear() - start.getFullYear();
  switch (series.RecurTypeCode) {
    case 'DAILY':
      return isTrue(series.RecurEveryOptionFlag) ? daysSinceStart % interval === 0 : day.getDay() % 6 !== 0;
    case 'WEEKLY':
      return (
        Math.floor((daysSinceStart + start.getDay()) / 7) % interval === 0 &&
        isTrue(series[`Recur${weekdays[day.getDay()]}Flag`])
      );
    case 'MONTHLY':
      return (yearsSinceStart * 12 + day.getMonth() - start.getMonth()) % interval === 0 && isDayOfMonth(day, series);
    case 'YEARLY': {
      const name = String(series.RecurMonth ?? '');
      const month = /^\d+$/.test(name) ? Number(name) - 1 : months.indexOf(name.slice(0, 3).toUpperCase());
      return yearsSinceStart % interval === 0 && day.getMonth() === month && isDayOfMonth(day, series);
    }
    default:
      return false;
  }
}

/** Returns when the appointments of a series begin. Their local time stays the same in summer and winter. */
export function startsOf(series: JsonObject): readonly Date[] {
  const start = new Date(String(series.ActivityStartDate));
  const count = Number(series.RecurNumberOfInstances) || maxAppointments;
  const endDate = series.RecurEndDate ? String(series.RecurEndDate) : '';
  const lastDayNumber = endDate
    ? dayNumberOf(new Date(/^\d{4}-\d\d-\d\d$/.test(endDate) ? `${endDate}T12:00` : endDate))
    : Number.POSITIVE_INFINITY;
  const starts: Date[] = [];
  // Searches 60 years. The gap between two appointments is at most 366 days times the rule's frequency.
  for (
    let daysSinceStart = 0;
    daysSinceStart < 366 * 60 && starts.length < Math.min(count, maxAppointments);
    daysSinceStart++
  ) {
    const day = addDays(start, daysSinceStart);
    if (dayNumberOf(day) > lastDayNumber) break;
    if (isInSeries(day, start, series)) starts.push(day);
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
