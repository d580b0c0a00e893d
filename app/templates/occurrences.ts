import { state, util } from 'vkcore';
import { toMoment } from '../shell/formatting/moments.ts';
import { isEmpty, type Values } from './record.ts';

const {
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_STATE_PENDING: pending,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
} = util.Constants;

/** Row of an appointment, with the values that lists and the calendar need. */
export interface AppointmentRow {
  readonly currentValues: Values;
  /** Earlier states. The first one is the server's. */
  readonly snapshots?: readonly Values[];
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

function removeDeletedOccurrences<Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] {
  if (rows.every(({ currentValues }) => isEmpty(currentValues.RecurSeriesId))) return rows;
  const deletions = findPendingDeletions();
  return rows.filter(({ currentValues }) => !deletions.has(String(currentValues.RecurSeriesId)));
}

/**
 * Removes series from the calls to log, because calls are logged one by one. Otherwise, a series would appear in place
 * of its first call after that was logged.
 */
export const removeSeries = <Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] =>
  removeDeletedOccurrences(rows).filter((row) => !isMaster(row));

/** Returns the records that the user has deleted, and the server hasn't yet. It will delete the occurrences of series. */
const findPendingDeletions = (): ReadonlySet<string> =>
  new Set(
    (state.store.getState().ptq.transactions?.data ?? [])
      .filter(({ type, objectType }) => type === deletion && ['appointments', 'activities'].includes(objectType))
      .filter(({ transactionStatus: status }) => status === pending || status === inProgress)
      .map(({ primaryKey }) => String(primaryKey)),
  );

/** Milliseconds after which lists contain the occurrences of a new series. */
const indexLag = 120_000;

/** Whether the occurrences of a series may still be missing, because it's new, or pending. */
function isNew({ currentValues, snapshots }: AppointmentRow): boolean {
  const { RecurRecType, CreationDate } = snapshots?.[0] ?? currentValues;
  const created = readMoment(CreationDate)?.getTime();
  return RecurRecType !== 'S' || created === undefined || Date.now() - created < indexLag;
}

/**
 * Removes the series that are listed with their occurrences, or with one that looks the same. The search service returns
 * both, so the first appointment would appear twice, or again after the user has moved or deleted it. Also removes the
 * occurrences of series that are being deleted.
 */
export function removeDuplicateInstance<Row extends AppointmentRow>(listedRows: readonly Row[]): readonly Row[] {
  const allRows = removeDeletedOccurrences(listedRows);
  const seriesIds = allRows.filter(isOccurrence).map(({ currentValues }) => currentValues.RecurSeriesId);
  const listedSeries = new Set(seriesIds.filter((id) => !isEmpty(id)).map(String));
  const isListed = ({ currentValues }: Row) => listedSeries.has(String(currentValues.ActivityId));
  const rows = allRows.filter((row) => !isMaster(row) || (isNew(row) && !isListed(row)));
  if (rows.some((row) => isMaster(row) && !row.currentValues.ActivityEndDate)) return rows;
  const getVisibleValues = ({ currentValues: { Subject, ActivityStartDate, ActivityEndDate } }: Row) =>
    // The same time may be written in different ways.
    JSON.stringify([Subject, readMoment(ActivityStartDate), readMoment(ActivityEndDate)]);
  const occurrences = new Set(rows.filter(isOccurrence).map(getVisibleValues));
  return rows.filter((row) => !isMaster(row) || !occurrences.has(getVisibleValues(row)));
}
