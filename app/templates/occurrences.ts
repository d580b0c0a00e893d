import { type model, Runtime, state, util } from 'vkcore';
import { toMoment } from '../shell/formatting/moments.ts';
import { isEmpty, isValues, rowOf, type ShownRecord, type Values } from './record.ts';

const {
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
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

const findPendingWrites = (kind: string) =>
  (state.store.getState().ptq.transactions?.data ?? [])
    .filter(({ type, objectType }) => type === kind && ['appointments', 'activities'].includes(objectType))
    .filter(({ transactionStatus: status }) => status === pending || status === inProgress);

/** Returns the records that the user has deleted, and the server hasn't yet. It will delete the occurrences of series. */
const findPendingDeletions = (): ReadonlySet<string> =>
  new Set(findPendingWrites(deletion).map(({ primaryKey }) => String(primaryKey)));

/**
 * Shows pending changes of a series, such as another location, in its occurrences. The server copies them when it
 * receives the series. Changes of the rule or the times aren't shown, because the server then creates new occurrences.
 */
export function showSeriesChanges<Shown extends ShownRecord>(
  records: readonly Shown[],
): readonly (Shown | model.Row)[] {
  const changes = new Map<string, Values>();
  for (const { primaryKey, modifiedPayload } of findPendingWrites(update)) {
    const key = String(primaryKey);
    const values = Object.entries(isValues(modifiedPayload) ? modifiedPayload : {}).flatMap(([name, change]) =>
      isValues(change) && 'value' in change && !/^(Recur|Activity(Start|End)Date)/.test(name)
        ? [[name, change.value] as const]
        : [],
    );
    changes.set(key, { ...changes.get(key), ...Object.fromEntries(values) });
  }
  if (changes.size === 0) return records;
  return records.map((record) => {
    const { RecurSeriesId } = record.currentValues;
    const values = isEmpty(RecurSeriesId) ? undefined : changes.get(String(RecurSeriesId));
    const row = values && rowOf(record)?.copy();
    if (!row) return record;
    Object.assign(row.currentValues, values);
    // Otherwise, the next save of the occurrence would send these values as its own.
    row.createSnapshot();
    return row;
  });
}

/** Milliseconds after which lists contain the occurrences of a new series. */
const indexLag = 120_000;

/** Series of which a list has contained occurrences. The user may have deleted or moved the listed ones since. */
class ListedSeries {
  readonly ids = new Set<string>();
}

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
  const listedSeries = Runtime.current.get(ListedSeries).ids;
  for (const id of seriesIds) if (!isEmpty(id)) listedSeries.add(String(id));
  const isListed = ({ currentValues }: Row) => listedSeries.has(String(currentValues.ActivityId));
  const rows = allRows.filter((row) => !isMaster(row) || (isNew(row) && !isListed(row)));
  if (rows.some((row) => isMaster(row) && !row.currentValues.ActivityEndDate)) return rows;
  const getVisibleValues = ({ currentValues: { Subject, ActivityStartDate, ActivityEndDate } }: Row) =>
    // The same time may be written in different ways.
    JSON.stringify([Subject, readMoment(ActivityStartDate), readMoment(ActivityEndDate)]);
  const occurrences = new Set(rows.filter(isOccurrence).map(getVisibleValues));
  return rows.filter((row) => !isMaster(row) || !occurrences.has(getVisibleValues(row)));
}
