import { type AppointmentRow, readMoment } from '../../records/list/occurrences.ts';
import { toLocalIso } from '../../shell/formatting/moments.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';

/** "2026-03-10": the day that it is here. */
export const toDayKey = (moment: Date): string => toLocalIso(moment).slice(0, 10);

export const addDays = (moment: Date, days: number): Date =>
  new Date(moment.getFullYear(), moment.getMonth(), moment.getDate() + days);

/** Appointments that the server has not got yet come last in the store's list, and sometimes twice. */
export function removeDuplicatePtqAndSort<Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] {
  const waiting = new Set<unknown>();
  const sortable = rows.flatMap((row) => {
    // Whole days begin the day, whatever the zone.
    const { ActivityId, ActivityStartDate } = readWholeDays('appointments', row.currentValues);
    const isWaiting = typeof ActivityId === 'string' && ActivityId.startsWith('((');
    if (isWaiting && waiting.has(ActivityId)) return [];
    if (isWaiting) waiting.add(ActivityId);
    return [{ row, isWaiting, start: readMoment(ActivityStartDate)?.getTime() ?? Number.MAX_VALUE }];
  });
  return sortable
    .sort((one, other) => one.start - other.start || Number(one.isWaiting) - Number(other.isWaiting))
    .map(({ row }) => row);
}

/**
 * The days on which an appointment takes place, the one on which it starts first. Days from `end` on are left out, since
 * others may be missing there.
 */
export function daysOf({ currentValues }: AppointmentRow, end: string): readonly string[] {
  const values = readWholeDays('appointments', currentValues);
  const start = readMoment(values.ActivityStartDate);
  if (!start) return [];
  // What ends at midnight does not reach into the next day.
  const last = toDayKey(
    new Date(Math.max(start.getTime(), (readMoment(values.ActivityEndDate) ?? start).getTime() - 1)),
  );
  const days = [toDayKey(start)];
  for (let next = addDays(start, 1); toDayKey(next) <= last && toDayKey(next) < end; next = addDays(next, 1)) {
    days.push(toDayKey(next));
  }
  return days;
}

/** One line of the calendar: an appointment on one of its days, or a day that is free. */
export interface CalendarEntry<Row extends AppointmentRow = AppointmentRow> {
  readonly day: string;
  readonly row: Row | undefined;
}

/** In the order of their days. */
export function arrangeByDay<Row extends AppointmentRow>(
  rows: readonly Row[],
  end: string,
): readonly CalendarEntry<Row>[] {
  return sortByDay(rows.flatMap((row) => daysOf(row, end).map((day) => ({ day, row }))));
}

/** Those of the `days` that have no appointment get a line of their own. */
export function addFreeDays<Row extends AppointmentRow>(
  entries: readonly CalendarEntry<Row>[],
  days: readonly string[],
): readonly CalendarEntry<Row>[] {
  const taken = new Set(entries.map(({ day }) => day));
  const free = [...new Set(days)].filter((day) => !taken.has(day));
  return free.length > 0 ? sortByDay([...entries, ...free.map((day) => ({ day, row: undefined }))]) : entries;
}

/** Leaves the entries of a day in their order. */
const sortByDay = <Row extends AppointmentRow>(entries: readonly CalendarEntry<Row>[]): readonly CalendarEntry<Row>[] =>
  entries.toSorted((one, other) => Number(one.day > other.day) - Number(one.day < other.day));
