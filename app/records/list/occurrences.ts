import { toMoment } from '../../shell/formatting/moments.ts';
import type { Values } from '../../templates/record.ts';

/** Row of an appointment, with the values that lists and the calendar need. */
export interface AppointmentRow {
  readonly currentValues: Values;
}

export const readMoment = (value: unknown): Date | undefined => {
  const moment = typeof value === 'string' && value ? toMoment(value) : undefined;
  return moment && !Number.isNaN(moment.getTime()) ? moment : undefined;
};

const isOfKind =
  (kind: string) =>
  ({ currentValues }: AppointmentRow) =>
    currentValues.RecurRecType === kind;
const isMaster = isOfKind('S');

/**
 * Removes series from the calls to log, because calls are logged one by one. Otherwise, a series would appear in place
 * of its first call after that was logged.
 */
export const removeSeries = <Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] =>
  rows.filter((row) => !isMaster(row));

/**
 * Removes each series that looks the same as one of its occurrences. The search service returns both, so the
 * appointment would appear twice.
 */
export function removeDuplicateInstance<Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] {
  if (rows.some((row) => isMaster(row) && !row.currentValues.ActivityEndDate)) return rows;
  const getVisibleValues = ({ currentValues: { Subject, ActivityStartDate, ActivityEndDate } }: Row) =>
    // The same time may be written in different ways.
    JSON.stringify([Subject, readMoment(ActivityStartDate), readMoment(ActivityEndDate)]);
  const occurrences = new Set(rows.filter(isOfKind('I')).map(getVisibleValues));
  return rows.filter((row) => !isMaster(row) || !occurrences.has(getVisibleValues(row)));
}
