import { type model, Runtime, state, util } from 'vkcore';
import { daysBetween, toLocalIso, toMoment } from '../shell/formatting/moments.ts';
import { readPendingChanges } from './pendingChanges.ts';
import { isEmpty, isValues, noChoice, rowOf, type ShownRecord, type Values } from './record.ts';
import { countOccurrences, findEndDate, isSet, type SeriesRule, weeklyLookupCodes } from './seriesRule.ts';
import { findSeriesZone, fromSeriesTime, toSeriesTime } from './seriesTime.ts';
import { readWholeDays } from './values/activityDates.ts';
import { isOver } from './values/activityTimes.ts';

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: creation,
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_STATE_PENDING: pending,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
} = util.Constants;

const appointmentTypes: readonly string[] = ['appointments', 'activities'];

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

/** Whether an attribute of a series affects the times of its appointments. */
const belongsToRule = (name: string) => /^(Recur|Activity(Start|End)Date)/.test(name);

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

interface PlannedRule extends SeriesRule {
  readonly timeZone: string | undefined;
  readonly duration: number;
}

/** Returns the start of an appointment in the time of its series. */
function readStart(appointment: Values, timeZone: string | undefined): Date {
  const { ActivityStartDate } = readWholeDays('appointments', appointment);
  return toSeriesTime(readMoment(ActivityStartDate) ?? new Date(Number.NaN), timeZone);
}

function readRule(values: Values): PlannedRule {
  const { ActivityStartDate, ActivityEndDate, RecurFrequency } = readWholeDays('appointments', values);
  const [from, to] = [ActivityStartDate, ActivityEndDate].map(readMoment);
  const timeZone = findSeriesZone(values);
  return {
    values,
    timeZone,
    start: readStart(values, timeZone),
    duration: from && to ? to.getTime() - from.getTime() : 0,
    frequency: Math.max(1, Number(RecurFrequency) || 1),
  };
}

function moveToTimeOf(day: Date, time: Date): Date {
  const moved = new Date(day);
  moved.setHours(time.getHours(), time.getMinutes(), time.getSeconds());
  return moved;
}

/** Returns the times of an appointment that begins at this time of its series. */
function toTimes({ values, timeZone, duration }: PlannedRule, seriesTime: Date): Values {
  const start = fromSeriesTime(seriesTime, timeZone);
  const end = new Date(start);
  end.setSeconds(end.getSeconds() + duration / 1000);
  const isWholeDay = readWholeDays('appointments', values).AllDayFlag === true;
  const write = (moment: Date) => `${isWholeDay ? toLocalIso(moment) : moment.toISOString().slice(0, 19)}+00:00`;
  return { ActivityStartDate: write(start), ActivityEndDate: write(end) };
}

/** Returns the nth appointment of a series. Undefined if the series ends before, or for positions below 1. */
function findNth(rule: SeriesRule, position: number): Date | undefined {
  if (position < 1) return undefined;
  const { RecurNumberOfInstances: count, RecurEndDate } = rule.values;
  const start = findEndDate(rule, position);
  const lastDay = readMoment(RecurEndDate);
  const isTooLate = (count && position > Number(count)) || (lastDay && start && daysBetween(lastDay, start) > 0);
  return isTooLate ? undefined : start;
}

/**
 * Returns the starts of a series' appointments before `end`. Lists need this for new series, because only the server
 * creates their appointments. Empty for other appointments.
 */
export function findSeriesStarts(row: AppointmentRow, end: Date): readonly Date[] {
  if (!isMaster(row)) return [];
  const rule = readRule(row.currentValues);
  const starts: Date[] = [];
  for (let position = 1; ; position++) {
    const planned = findNth(rule, position);
    const start = planned && fromSeriesTime(planned, rule.timeZone);
    const previous = starts.at(-1);
    // An incomplete rule has the same time for all appointments.
    if (!start || !(start < end) || (previous && start <= previous)) return starts;
    starts.push(start);
  }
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

const isRepeated = ({ RecurTypeCode: type }: Values) => !isEmpty(type) && type !== noChoice;

/** Finds the appointment of a series on this day. A series that no longer repeats keeps its first appointment. */
function findOnDay(rule: SeriesRule, day: Date): Date | undefined {
  const start = isRepeated(rule.values) ? findNth(rule, countOccurrences(rule, day) ?? 0) : rule.start;
  return start && daysBetween(start, day) === 0 ? start : undefined;
}

/** Series with the same rhythm have equally many appointments in each period. */
function describeRhythm({ values, frequency }: SeriesRule): string {
  const { RecurTypeCode: type, RecurEveryOptionFlag } = values;
  const weekdayCount = weeklyLookupCodes.filter((flag) => isSet(values[flag])).length;
  return JSON.stringify([
    type,
    frequency,
    type === 'WEEKLY' ? weekdayCount : type === 'DAILY' && isSet(RecurEveryOptionFlag),
  ]);
}

const haveSameRhythm = (one: SeriesRule, other: SeriesRule) => describeRhythm(one) === describeRhythm(other);

/** Returns the number of appointments in a series. Infinite if the series has no end. */
function countAll(rule: SeriesRule): number {
  const { RecurNumberOfInstances, RecurEndDate } = rule.values;
  const lastDay = readMoment(RecurEndDate);
  const count = Number(RecurNumberOfInstances) || (lastDay && countOccurrences(rule, lastDay));
  return count ?? Number.POSITIVE_INFINITY;
}

/** Whether a new rule keeps all appointments of a series, and only gives them other times. */
const keepsAll = (newRule: SeriesRule, oldRule: SeriesRule) =>
  haveSameRhythm(oldRule, newRule) && countAll(newRule) >= countAll(oldRule);

/** Returns how many appointments of a series are over. */
function countOver(rule: PlannedRule): number {
  const now = toSeriesTime(new Date(), rule.timeZone);
  const count = now < rule.start ? 0 : (countOccurrences(rule, now) ?? 0);
  const last = count > 0 ? findNth(rule, count) : undefined;
  const isLastAhead = last && !isOver({ ...rule.values, ...toTimes(rule, last) });
  return Math.min(isLastAhead ? count - 1 : count, countAll(rule));
}

/** Returns how many appointments of a series come before the one on this day. 0 if there is none on this day. */
function countBefore(rule: SeriesRule, day: Date): number {
  const position = day > rule.start ? (countOccurrences(rule, day) ?? 0) : 0;
  const start = findNth(rule, position);
  return start && daysBetween(start, day) === 0 ? position - 1 : 0;
}

/**
 * Returns by how many positions the appointments of a series move up in its new rule. This happens if the series begins
 * with another of its dates, so that all others stay where they are. It also happens if the series is moved by at least
 * one appointment: its next one then becomes the next one of the new rule.
 */
function findShift(oldRule: PlannedRule, newRule: PlannedRule): number {
  const [oldFirst, oldSecond] = [findNth(oldRule, 1), findNth(oldRule, 2)];
  const [newFirst, newSecond] = [findNth(newRule, 1), findNth(newRule, 2)];
  if (!oldFirst || !newFirst) return 0;
  const shift = countBefore(oldRule, newFirst) || -countBefore(newRule, oldFirst);
  if (shift !== 0) return shift;
  const [oldCount, newCount] = [countOver(oldRule), countOver(newRule)];
  const lastOver = oldCount > 0 ? findNth(oldRule, oldCount) : undefined;
  const isAhead = newFirst > toSeriesTime(new Date(), newRule.timeZone);
  const beginsAgain = isAhead && lastOver !== undefined && daysBetween(lastOver, newFirst) > 0;
  const isMovedFar = (oldSecond && newFirst >= oldSecond) || (newSecond && newSecond <= oldFirst) || beginsAgain;
  return isMovedFar ? oldCount - newCount : 0;
}

/**
 * Returns the times of a future appointment after the rule of its series has changed: the third appointment remains the
 * third, unless the series has another rhythm, begins with another of its dates, or is moved far. Appointments that the
 * user has moved keep their times. If the device doesn't know the rule, the day stays the same. Undefined if the series
 * no longer includes the appointment.
 */
function findNewTimes(appointment: Values, oldRule: PlannedRule, newRule: PlannedRule): Values | undefined {
  const oldStart = readStart(appointment, oldRule.timeZone);
  const position = countOccurrences(oldRule, oldStart);
  let start: Date | undefined;
  if (position === undefined) {
    start = moveToTimeOf(oldStart, newRule.start);
  } else if (findEndDate(oldRule, position)?.getTime() !== oldStart.getTime()) {
    const isWithin = ({ values, start: first }: PlannedRule) =>
      daysBetween(isRepeated(values) ? (readMoment(values.RecurEndDate) ?? oldStart) : first, oldStart) <= 0;
    const isKept = keepsAll(newRule, oldRule) || !isWithin(oldRule) || isWithin(newRule);
    return isKept ? {} : undefined;
  } else {
    start = haveSameRhythm(oldRule, newRule)
      ? findNth(newRule, position - findShift(oldRule, newRule))
      : findOnDay(newRule, oldStart);
  }
  if (!start || start < newRule.start) return undefined;
  return fromSeriesTime(start, newRule.timeZone).getTime() > Date.now() ? toTimes(newRule, start) : {};
}

/** Maximum number of upcoming appointments to compare with a new rule. */
const maxComparedAppointments = 500;

/** Upcoming appointments that the server deletes because of a new rule. */
export interface DroppedAppointments {
  readonly firstStart: Date;
  /** True if no later appointment remains. */
  readonly areLast: boolean;
}

/**
 * Returns the upcoming appointments of a series. `stored` are those on the device, which the user may have moved or
 * deleted. Calculates the later ones from the rule.
 */
function findUpcoming(rule: PlannedRule, stored: readonly Values[]): readonly Values[] {
  const timesOf = (values: Values) => readStart(values, rule.timeZone).getTime();
  const lastStored = Math.max(Number.NEGATIVE_INFINITY, ...stored.map(timesOf));
  const firstPosition = Math.max(1, countOccurrences(rule, toSeriesTime(new Date(), rule.timeZone)) ?? 1);
  const planned: Values[] = [];
  for (let position = firstPosition; position < firstPosition + maxComparedAppointments; position++) {
    const start = findNth(rule, position);
    if (!start) break;
    if (start.getTime() > lastStored) planned.push({ ...rule.values, ...toTimes(rule, start) });
  }
  return [...stored, ...planned]
    .filter((appointment) => !isOver(appointment))
    .sort((one, other) => timesOf(one) - timesOf(other));
}

/** Whether the user has changed the times or the rule of a series. */
export const hasNewRule = (series: model.Row): boolean => Object.keys(series.getChanges()).some(belongsToRule);

/**
 * Finds the upcoming appointments of a series that its new rule leaves out. Undefined if it includes all of them.
 * `stored` are the appointments that the device has.
 */
export function findDroppedAppointments(
  series: model.Row,
  stored: readonly Values[] = [],
): DroppedAppointments | undefined {
  const before = series.getSnapshot();
  if (!before || !hasNewRule(series) || !isRepeated(before)) return undefined;
  const [rule, newRule] = [readRule(before), readRule(series.currentValues)];
  const upcoming = findUpcoming(rule, stored);
  const isDropped = (appointment: Values) => findNewTimes(appointment, rule, newRule) === undefined;
  const first = upcoming.findIndex(isDropped);
  const firstDropped = upcoming[first];
  if (!firstDropped) return undefined;
  const firstStart = fromSeriesTime(readStart(firstDropped, rule.timeZone), rule.timeZone);
  return { firstStart, areLast: upcoming.slice(first).every(isDropped) };
}

/** Returns the times of a series' first appointment. Undefined if the series has the same times. */
export function findFirstTimes(row: AppointmentRow): Values | undefined {
  const rule = isMaster(row) ? readRule(row.currentValues) : undefined;
  const start = rule && findNth(rule, 1);
  return start && start.getTime() !== rule.start.getTime() ? toTimes(rule, start) : undefined;
}

/** Returns the times of a series' last appointment that begins by the end of this day. */
function findTimesOn(row: AppointmentRow, day: string): Values | undefined {
  const end = toMoment(day);
  end.setDate(end.getDate() + 1);
  const start = findSeriesStarts(row, end).at(-1);
  if (!start) return undefined;
  const rule = readRule(row.currentValues);
  return toTimes(rule, toSeriesTime(start, rule.timeZone));
}

/**
 * Returns a series as its page shows it: with the times of its appointment on this day. By default, of its first one,
 * which can be on a later day than the start of the series.
 */
export function showTimesOn(row: model.Row, day: string | undefined): model.Row {
  const times = (day && findTimesOn(row, day)) || findFirstTimes(row);
  if (!times) return row;
  const shown = row.copy();
  Object.assign(shown.currentValues, times);
  return shown;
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
