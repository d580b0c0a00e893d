import { type model, Runtime, state, util } from 'vkcore';
import { daysBetween, toLocalIso, toMoment } from '../shell/formatting/moments.ts';
import { isEmpty, isValues, rowOf, type ShownRecord, type Values } from './record.ts';
import { countOccurrences, findEndDate, type SeriesRule } from './seriesRule.ts';
import { readWholeDays } from './values/activityDates.ts';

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
 * of its first call after that call was logged.
 */
export const removeSeries = <Row extends AppointmentRow>(rows: readonly Row[]): readonly Row[] =>
  removeDeletedOccurrences(rows).filter((row) => !isMaster(row));

const findPendingWrites = (kind: string) =>
  (state.store.getState().ptq.transactions?.data ?? [])
    .filter(({ type, objectType }) => type === kind && ['appointments', 'activities'].includes(objectType))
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
  /** The series before and after its times or its rule have changed. */
  readonly rules?: readonly [before: Values, after: Values];
}

function findSeriesChanges(): ReadonlyMap<string, SeriesChange> {
  const changes = new Map<string, SeriesChange>();
  for (const { primaryKey, modifiedPayload, row } of findPendingWrites(update)) {
    const key = String(primaryKey);
    const entries = Object.entries(isValues(modifiedPayload) ? modifiedPayload : {});
    const isOfRule = ([name]: readonly [string, unknown]) => /^(Recur|Activity(Start|End)Date)/.test(name);
    const newValues = entries
      .filter((entry) => !isOfRule(entry))
      .flatMap(([name, change]) => (isValues(change) && 'value' in change ? [[name, change.value] as const] : []));
    const before = entries.some(isOfRule) ? row?.getSnapshot(0) : undefined;
    changes.set(key, {
      ...changes.get(key),
      values: { ...changes.get(key)?.values, ...Object.fromEntries(newValues) },
      ...(before && row && { rules: [before, row.currentValues] }),
    });
  }
  return changes;
}

function readRule(values: Values): SeriesRule & { readonly end: Date | undefined } {
  const { ActivityStartDate, ActivityEndDate, RecurFrequency } = readWholeDays('appointments', values);
  const start = readMoment(ActivityStartDate) ?? new Date(Number.NaN);
  return { values, start, end: readMoment(ActivityEndDate), frequency: Math.max(1, Number(RecurFrequency) || 1) };
}

function moveToTimeOf(day: Date, time: Date): Date {
  const moved = new Date(day);
  moved.setHours(time.getHours(), time.getMinutes(), time.getSeconds());
  return moved;
}

/**
 * Returns the times of an appointment after the rule of its series has changed: the third appointment remains the
 * third. If the device doesn't know the rule, the day stays the same. Undefined if the series no longer includes the
 * appointment.
 */
function findNewTimes(appointment: Values, [before, after]: readonly [Values, Values]): Values | undefined {
  const [oldRule, newRule] = [readRule(before), readRule(after)];
  const oldStart = readRule(appointment).start;
  const position = countOccurrences(oldRule, oldStart);
  const start = position === undefined ? moveToTimeOf(oldStart, newRule.start) : findEndDate(newRule, position);
  if (!start || Number.isNaN(start.getTime())) return {};
  const { RecurNumberOfInstances: count, RecurEndDate } = after;
  const lastDay = readMoment(RecurEndDate);
  const isTooLate = (count && position && position > Number(count)) || (lastDay && daysBetween(lastDay, start) > 0);
  if (isTooLate || start < newRule.start) return undefined;
  const end = new Date(start);
  end.setSeconds(end.getSeconds() + ((newRule.end ?? newRule.start).getTime() - newRule.start.getTime()) / 1000);
  const isWholeDay = readWholeDays('appointments', after).AllDayFlag === true;
  const write = (moment: Date) => `${isWholeDay ? toLocalIso(moment) : moment.toISOString().slice(0, 19)}+00:00`;
  return { ActivityStartDate: write(start), ActivityEndDate: write(end) };
}

/**
 * Shows pending changes of a series, such as another time or location, in its appointments. The server will change them
 * when it receives the series. Appointments that a longer series adds appear only then.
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
    const times = change.rules ? findNewTimes(row.currentValues, change.rules) : {};
    if (!times) return [];
    Object.assign(row.currentValues, change.values, times);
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

/** Returns appointments as lists show them: each one once, and with the pending changes of its series. */
export const listAppointments = <Row extends ShownRecord>(rows: readonly Row[]): readonly (Row | model.Row)[] =>
  showSeriesChanges(removeDuplicateInstance(rows));
