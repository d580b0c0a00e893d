import { toMoment } from '../../shell/formatting/moments.ts';
import type { Values } from '../../templates/record.ts';

/** A row of appointments, as far as lists and the calendar arrange them. */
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

/** Calls are held one by one. When the first one has been dealt with, its series would come up in its place. */
export const removeSeries = <Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] =>
  rows.filter((row) => !isMaster(row));

/** The search service finds a series beside its occurrences. One that looks like an occurrence would show twice. */
export function removeDuplicateInstance<Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] {
  if (rows.some((row) => isMaster(row) && !row.currentValues.ActivityEndDate)) return rows;
  const looksOf = ({ currentValues: { Subject, ActivityStartDate, ActivityEndDate } }: Row) =>
    // The same moment is written in several ways.
    JSON.stringify([Subject, readMoment(ActivityStartDate), readMoment(ActivityEndDate)]);
  const occurrences = new Set(rows.filter(isOfKind('I')).map(looksOf));
  return rows.filter((row) => !isMaster(row) || !occurrences.has(looksOf(row)));
}
