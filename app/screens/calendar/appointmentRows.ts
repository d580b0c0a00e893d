import { toLocalIso, toMoment } from '../../shell/formatting/moments.ts';
import { type AppointmentRow, findSeriesStarts, readMoment } from '../../templates/plannedSeries.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';

/** Returns the local date, such as "2026-03-10". */
export const toDayKey = (moment: Date): string => toLocalIso(moment).slice(0, 10);

export const addDays = (moment: Date, days: number): Date =>
  new Date(moment.getFullYear(), moment.getMonth(), moment.getDate() + days);

/** Sorts appointments by their start, and removes duplicates of pending ones, which the store's list may contain. */
export function removeDuplicatePtqAndSort<Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] {
  const pendingIds = new Set<unknown>();
  const sortable = rows.flatMap((row) => {
    // All-day appointments start at local midnight in every time zone.
    const { ActivityId, ActivityStartDate } = readWholeDays('appointments', row.currentValues);
    // Until the server knows a record, its key begins with "((".
    const isPending = typeof ActivityId === 'string' && ActivityId.startsWith('((');
    if (isPending && pendingIds.has(ActivityId)) return [];
    if (isPending) pendingIds.add(ActivityId);
    return [{ row, isPending, start: readMoment(ActivityStartDate)?.getTime() ?? Number.MAX_VALUE }];
  });
  return sortable
    .sort((one, other) => one.start - other.start || Number(one.isPending) - Number(other.isPending))
    .map(({ row }) => row);
}

/**
 * Returns the days on which an appointment, or a new series, takes place. Always includes the first day. Leaves out later
 * days from `end` on, because other appointments may be missing there.
 */
export function daysOf(row: AppointmentRow, end: string): readonly string[] {
  const values = readWholeDays('appointments', row.currentValues);
  const start = readMoment(values.ActivityStartDate);
  if (!start) return [];
  // An appointment that ends at midnight doesn't include the next day.
  const last = toDayKey(
    new Date(Math.max(start.getTime(), (readMoment(values.ActivityEndDate) ?? start).getTime() - 1)),
  );
  const days = [toDayKey(start)];
  for (let next = addDays(start, 1); toDayKey(next) <= last && toDayKey(next) < end; next = addDays(next, 1)) {
    days.push(toDayKey(next));
  }
  return end ? [...new Set([...days, ...findSeriesStarts(row, toMoment(end)).map(toDayKey)])] : days;
}

/** An appointment on one of its days, or a day without appointments. */
export interface CalendarEntry<Row extends AppointmentRow = AppointmentRow> {
  readonly day: string;
  readonly row: Row | undefined;
}

/** Returns the time by which an appointment is sorted on one of its days. A series has one appointment on each of them. */
function findStart({ currentValues }: AppointmentRow, day: string): number {
  const start = readMoment(readWholeDays('appointments', currentValues).ActivityStartDate);
  if (!start) return Number.MAX_VALUE;
  return currentValues.RecurRecType === 'S'
    ? toMoment(day + toLocalIso(start).slice(day.length)).getTime()
    : start.getTime();
}

/** Returns an entry for each day of each appointment, sorted by time. */
export function arrangeByDay<Row extends AppointmentRow>(
  rows: readonly Row[],
  end: string,
): readonly CalendarEntry<Row>[] {
  const entries = rows.flatMap((row) => daysOf(row, end).map((day) => ({ day, row, start: findStart(row, day) })));
  return sortByDay(entries.toSorted((one, other) => one.start - other.start));
}

/** Adds an entry for each of the `days` without appointments. */
export function addFreeDays<Row extends AppointmentRow>(
  entries: readonly CalendarEntry<Row>[],
  days: readonly string[],
): readonly CalendarEntry<Row>[] {
  const busyDays = new Set(entries.map(({ day }) => day));
  const freeDays = [...new Set(days)].filter((day) => !busyDays.has(day));
  return freeDays.length > 0 ? sortByDay([...entries, ...freeDays.map((day) => ({ day, row: undefined }))]) : entries;
}

/** Sorts by day, and keeps the order within each day. */
const sortByDay = <Row extends AppointmentRow>(entries: readonly CalendarEntry<Row>[]): readonly CalendarEntry<Row>[] =>
  entries.toSorted((one, other) => Number(one.day > other.day) - Number(one.day < other.day));
