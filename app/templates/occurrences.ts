import { type model, Runtime, state, util } from 'vkcore';
import { readPendingChanges } from './pendingChanges.ts';
import {
  type AppointmentRow,
  belongsToRule,
  findNewTimes,
  isMaster,
  isRepeated,
  readMoment,
  readRule,
} from './plannedSeries.ts';
import { isEmpty, isValues, rowOf, type ShownRecord, type Values } from './record.ts';
import { isOver } from './values/activityTimes.ts';

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: creation,
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_STATE_PENDING: pending,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
} = util.Constants;

const appointmentTypes: readonly string[] = ['appointments', 'activities'];

const isOccurrence = ({ currentValues }: AppointmentRow) => currentValues.RecurRecType === 'I';

/** Includes single appointments that remain of a series that no longer repeats. */
const isFromSeries = (row: AppointmentRow) =>
  isOccurrence(row) || (!isMaster(row) && !isEmpty(row.currentValues.RecurSeriesId));

function removeDeletedOccurrences<Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] {
  if (rows.every(({ currentValues }) => isEmpty(currentValues.RecurSeriesId))) return rows;
  const deletions = findPendingDeletions();
  return rows.filter(({ currentValues }) => !deletions.has(String(currentValues.RecurSeriesId)));
}

/**
 * Removes series from the calls to log, because calls are logged one by one. Otherwise, a series would appear in place
 * of its first call after that call was logged.
 */
export const removeSeries = <Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] =>
  removeDeletedOccurrences(rows).filter((row) => !isMaster(row));

const findPendingWrites = (kind: string) =>
  (state.store.getState().ptq.transactions?.data ?? [])
    .filter(({ type, objectType }) => type === kind && appointmentTypes.includes(objectType))
    .filter(({ transactionStatus: status }) => status === pending || status === inProgress);

/**
 * Returns the keys of records with a pending deletion. When the server deletes a series, it also deletes its
 * occurrences.
 */
const findPendingDeletions = (): ReadonlySet<string> =>
  new Set(findPendingWrites(deletion).map(({ primaryKey }) => String(primaryKey)));

/** Pending changes of a series. */
interface SeriesChange {
  /** New values, apart from those of the times and the rule. */
  readonly values: Values;
  /** The series before the changes. */
  readonly before: Values | undefined;
  /** The series after its times or its rule have changed. */
  readonly after?: Values;
}

function findSeriesChanges(): ReadonlyMap<string, SeriesChange> {
  const changes = new Map<string, SeriesChange>();
  for (const { primaryKey, modifiedPayload, row } of findPendingWrites(update)) {
    const key = String(primaryKey);
    const entries = Object.entries(isValues(modifiedPayload) ? modifiedPayload : {});
    const isOfRule = ([name]: readonly [string, unknown]) => belongsToRule(name);
    const newValues = entries
      .filter((entry) => !isOfRule(entry))
      .flatMap(([name, change]) => (isValues(change) && 'value' in change ? [[name, change.value] as const] : []));
    const earlier = changes.get(key);
    changes.set(key, {
      ...earlier,
      values: { ...earlier?.values, ...Object.fromEntries(newValues) },
      before: earlier?.before ?? row?.getSnapshot(0),
      ...(row && entries.some(isOfRule) && { after: row.currentValues }),
    });
  }
  return changes;
}

/**
 * Returns new series that the server doesn't know yet, also those that were single appointments before. Only the device
 * can find their later appointments, because the server creates them.
 */
export function findPendingSeries(): readonly model.Row[] {
  const { processed } = state.store.getState().ptq;
  return (readPendingChanges() ?? []).flatMap(({ type, objectType, primaryKey, row }) => {
    const isNew = type === creation || (type === update && row?.getSnapshot(0)?.RecurRecType !== 'S');
    if (!(isNew && appointmentTypes.includes(objectType) && row && isMaster(row))) return [];
    // The queue is read again only a moment after it was sent.
    return type === creation && processed?.[objectType]?.[String(primaryKey)] ? [] : [row];
  });
}

/**
 * Shows pending changes of a series, such as another time or location, in its future appointments, unless the user has
 * changed the same value there. The server will do the same when it receives the series. Appointments that a longer
 * series adds appear only then. If the series no longer repeats, its appointments become single ones.
 */
export function showSeriesChanges<Shown extends ShownRecord>(
  records: readonly Shown[],
): readonly (Shown | model.Row)[] {
  const changes = findSeriesChanges();
  if (changes.size === 0) return records;
  return records.flatMap((record) => {
    const { RecurSeriesId } = record.currentValues;
    const change = isEmpty(RecurSeriesId) ? undefined : changes.get(String(RecurSeriesId));
    const row = change && rowOf(record)?.copy();
    if (!row) return record;
    const { values, before, after } = change;
    // If the device knows the series only from a list, its rule is missing.
    const isSingle = before && after && isRepeated(before) && !isRepeated(after);
    if (isSingle) row.currentValues.RecurRecType = null;
    if (isOver(row.currentValues)) {
      if (!isSingle) return record;
      row.createSnapshot();
      return row;
    }
    const times = before && after ? findNewTimes(row.currentValues, readRule(before), readRule(after)) : {};
    if (!times) return [];
    const isCommon = ([name]: readonly [string, unknown]) =>
      JSON.stringify(row.currentValues[name] ?? null) === JSON.stringify(before?.[name] ?? null);
    Object.assign(row.currentValues, Object.fromEntries(Object.entries(values).filter(isCommon)), times);
    // Without this snapshot, the next save of the appointment would send these values as the user's changes.
    row.createSnapshot();
    return row;
  });
}

/** Milliseconds after which lists contain the occurrences of a new series. */
const indexLag = 120_000;

/** Series whose occurrences have appeared in a list. The user may delete or move these occurrences later. */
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
 * Removes series whose occurrences have been listed, and those that look like a listed occurrence. The search service
 * returns both series and occurrences, so the first appointment would appear twice, or again after the user has moved
 * or deleted it. Also removes the occurrences of series that are being deleted.
 */
export function removeDuplicateInstance<Row extends AppointmentRow>(listedRows: readonly Row[]): readonly Row[] {
  const allRows = removeDeletedOccurrences(listedRows);
  const seriesIds = allRows.filter(isFromSeries).map(({ currentValues }) => currentValues.RecurSeriesId);
  const listedSeries = Runtime.current.get(ListedSeries).ids;
  for (const id of seriesIds) if (!isEmpty(id)) listedSeries.add(String(id));
  const isListed = ({ currentValues }: Row) => listedSeries.has(String(currentValues.ActivityId));
  const rows = allRows.filter((row) => !isMaster(row) || (isNew(row) && !isListed(row)));
  if (rows.some((row) => isMaster(row) && !row.currentValues.ActivityEndDate)) return rows;
  const getVisibleValues = ({ currentValues: { Subject, ActivityStartDate, ActivityEndDate } }: Row) =>
    // The same time may be written in different ways.
    JSON.stringify([Subject, readMoment(ActivityStartDate), readMoment(ActivityEndDate)]);
  const occurrences = new Set(rows.filter(isFromSeries).map(getVisibleValues));
  return rows.filter((row) => !isMaster(row) || !occurrences.has(getVisibleValues(row)));
}

/** Returns appointments as lists show them: each one once, and with the pending changes of its series. */
export const listAppointments = <Row extends ShownRecord>(rows: readonly Row[]): readonly (Row | model.Row)[] =>
  showSeriesChanges(removeDuplicateInstance(rows));

/** Leaves only one appointment of each series: the next one, or the last one if the series is over. */
export function keepOneOfSeries<Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] {
  const startOf = ({ currentValues }: Row) => readMoment(currentValues.ActivityStartDate)?.getTime() ?? 0;
  const seriesOf = (row: Row) => (isOccurrence(row) ? row.currentValues.RecurSeriesId : undefined);
  const chosen = new Map<unknown, Row>();
  for (const row of [...rows].sort((one, other) => startOf(one) - startOf(other))) {
    const previous = chosen.get(seriesOf(row));
    if (!previous || isOver(previous.currentValues)) chosen.set(seriesOf(row), row);
  }
  return rows.filter((row) => isEmpty(seriesOf(row)) || chosen.get(seriesOf(row)) === row);
}
