import { toMoment } from '../shell/formatting/moments.ts';
import { isEmpty, type Values } from './record.ts';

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
const isOccurrence = isOfKind('I');

/**
 * Removes series from the calls to log, because calls are logged one by one. Otherwise, a series would appear in place
 * of its first call after that was logged.
 */
export const removeSeries = <Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] =>
  rows.filter((row) => !isMaster(row));

/**
 * Removes each series if its occurrences are listed, or one that looks the same. The search service returns both, so
 * the first appointment would appear twice, or again after the user has moved or deleted it.
 */
export function removeDuplicateInstance<Row extends AppointmentRow>(allRows: readonly Row[]): readonly Row[] {
  const seriesIds = allRows.filter(isOccurrence).map(({ currentValues }) => currentValues.RecurSeriesId);
  const listedSeries = new Set(seriesIds.filter((id) => !isEmpty(id)).map(String));
  const rows = allRows.filter((row) => !isMaster(row) || !listedSeries.has(String(row.currentValues.ActivityId)));
  if (rows.some((row) => isMaster(row) && !row.currentValues.ActivityEndDate)) return rows;
  const getVisibleValues = ({ currentValues: { Subject, ActivityStartDate, ActivityEndDate } }: Row) =>
    // The same time may be written in different ways.
    JSON.stringify([Subject, readMoment(ActivityStartDate), readMoment(ActivityEndDate)]);
  const occurrences = new Set(rows.filter(isOccurrence).map(getVisibleValues));
  return rows.filter((row) => !isMaster(row) || !occurrences.has(getVisibleValues(row)));
}
