import type { Records, UpdateOthers } from './records.ts';
import type { JsonObject } from './route.ts';
import { describeRhythm, numberDays, startsOf } from './series.ts';

const timeAttributes = ['ActivityStartDate', 'ActivityEndDate'];
const belongsToRule = (name: string) => name.startsWith('Recur') || timeAttributes.includes(name);
const ownAttributes = ['ConflictId', 'ActivityNumber', 'CreationDate', 'LastUpdateDate'];
const toServerTime = (time: number) => `${new Date(time).toISOString().slice(0, 19)}+00:00`;
const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

const isSeries = (record: JsonObject | undefined): record is JsonObject => record?.RecurRecType === 'S';
const planStarts = (record: JsonObject | undefined) => (isSeries(record) ? startsOf(record).map(Number) : []);

function getTimes(series: JsonObject, start: number): JsonObject {
  const [from, to] = timeAttributes.map((name) => Date.parse(String(series[name])));
  const duration = Number(to) - Number(from) || 0;
  return { ActivityStartDate: toServerTime(start), ActivityEndDate: toServerTime(start + duration) };
}

/** Attributes of what has happened at the first appointment. */
const firstAttributes = ['Note', 'CallReportId', 'CallReportName', 'InteractionId'];

/** Creates an appointment of a series. Only the first one gets the notes, and a status that says it's complete. */
function createAppointment(series: JsonObject, start: number, isFirst: boolean, activities: Records): void {
  const commonValues = Object.entries(series).filter(
    ([name]) => !belongsToRule(name) && !ownAttributes.includes(name) && (isFirst || !firstAttributes.includes(name)),
  );
  activities.create({
    ...Object.fromEntries(commonValues),
    ...(!isFirst && start > Date.now() && series.StatusCode === 'COMPLETE' && { StatusCode: 'NOT_STARTED' }),
    RecurRecType: 'I',
    RecurSeriesId: series[activities.keyName] ?? null,
    ...getTimes(series, start),
  });
}

const hasSameRhythm = (before: JsonObject | undefined, after: JsonObject) =>
  before !== undefined && describeRhythm(before) === describeRhythm(after);

const isOver = (series: JsonObject, start: number) =>
  Date.parse(String(getTimes(series, start).ActivityEndDate)) <= Date.now();

/**
 * Returns by how many positions the appointments of a series move up in its new rule. This happens if the series begins
 * with another of its dates, so that all others stay where they are. It also happens if the series is moved by at least
 * one appointment: its next one then becomes the next one of the new rule.
 */
function findShift(before: JsonObject, after: JsonObject): number {
  const [[oldFirst = 0, oldSecond], [newFirst = 0, newSecond]] = [planStarts(before), planStarts(after)];
  const [oldDays, newDays] = [before, after].map((series) => planStarts(series).map(numberDays(after)));
  const skippedCount = oldDays?.indexOf(newDays?.[0] ?? 0) ?? 0;
  const addedCount = newDays?.indexOf(oldDays?.[0] ?? 0) ?? 0;
  if (skippedCount > 0 || addedCount > 0) return skippedCount > 0 ? skippedCount : -addedCount;
  const [oldCount, newCount] = [before, after].map(
    (series) => planStarts(series).filter((start) => isOver(series, start)).length,
  );
  const toDay = numberDays(after);
  const lastOver = planStarts(before)[Number(oldCount) - 1];
  const beginsAgain = lastOver !== undefined && newFirst > Date.now() && toDay(newFirst) > toDay(lastOver);
  const isMovedFar = newFirst >= Number(oldSecond) || Number(newSecond) <= oldFirst || beginsAgain;
  return isMovedFar ? Number(oldCount) - Number(newCount) : 0;
}

/**
 * Returns the new start of each planned appointment. The third one remains the third, unless the series begins with
 * another date, is moved far, or has another rhythm: then appointments only remain on days that both rules include.
 */
function pairStarts(before: JsonObject | undefined, after: JsonObject, newStarts: readonly number[]) {
  const oldStarts = planStarts(before);
  if (before && hasSameRhythm(before, after)) {
    const shift = findShift(before, after);
    return new Map(oldStarts.map((start, index) => [start, newStarts[index - shift]]));
  }
  const toDay = numberDays(after);
  const startsByDay = new Map(newStarts.map((start) => [toDay(start), start]));
  return new Map(oldStarts.map((start) => [start, startsByDay.get(toDay(start))]));
}

/** Changes the future appointments of a series to a new rule. Those that the user has moved or deleted remain so. */
function applyRule({ before, after }: { before?: JsonObject; after: JsonObject }, activities: Records): void {
  const newStarts = planStarts(after);
  const pairs = pairStarts(before, after, newStarts);
  const toDay = numberDays(after);
  const [oldLastDay, newLastDay] = [[...pairs.keys()], newStarts].map((starts) => toDay(starts.at(-1) ?? 0));
  const keepsAll = hasSameRhythm(before, after) && newStarts.length >= pairs.size;
  for (const appointment of findFutureAppointments(after, activities)) {
    const start = Date.parse(String(appointment.ActivityStartDate));
    const newStart = pairs.get(start);
    const day = toDay(start);
    const isBeyondEnd = !keepsAll && day > Number(newLastDay) && day <= Number(oldLastDay);
    const isDropped = pairs.has(start) ? !newStart : isBeyondEnd;
    if (isDropped) activities.delete(appointment);
    else if (newStart && newStart > Date.now()) activities.update(appointment, getTimes(after, newStart));
  }
  const upcomingPairs = [...pairs].filter(([start]) => !isOver(before ?? after, start));
  const pairedStarts = new Set(upcomingPairs.map(([, newStart]) => newStart));
  const pastDays = new Set([...pairs.keys()].filter((start) => isOver(before ?? after, start)).map(toDay));
  for (const [index, start] of newStarts.entries()) {
    const isNeeded = !isSeries(before) || (start > Date.now() && !pastDays.has(toDay(start)));
    if (isNeeded && !pairedStarts.has(start))
      createAppointment(after, start, !isSeries(before) && index === 0, activities);
  }
}

/**
 * Turns the appointments of a series that no longer repeats into single ones. They keep the key of the series, by which
 * devices find the changed appointments.
 */
function separateAppointments(series: JsonObject, activities: Records): void {
  for (const appointment of findAppointments(series, activities))
    if (appointment.RecurRecType === 'I') activities.update(appointment, { RecurRecType: null });
}

const findAppointments = (series: JsonObject, activities: Records) =>
  activities.all.filter(({ RecurSeriesId }) => RecurSeriesId && RecurSeriesId === series[activities.keyName]);

const findFutureAppointments = (series: JsonObject, activities: Records) =>
  findAppointments(series, activities).filter(
    ({ ActivityEndDate }) => !(Date.parse(String(ActivityEndDate)) <= Date.now()),
  );

/** Copies changed values, such as another location, to an appointment, unless it has its own. */
function copyValues(before: JsonObject, after: JsonObject, appointment: JsonObject, activities: Records): void {
  const changes = Object.entries(after).filter(
    ([name, value]) =>
      !(belongsToRule(name) || ownAttributes.includes(name) || name in activities.children) &&
      !isSame(value, before[name]) &&
      isSame(appointment[name], before[name]),
  );
  if (changes.length > 0) activities.update(appointment, Object.fromEntries(changes));
}

/** Copies added and removed items, such as attendees. Each appointment has its own items, with other keys. */
function copyItems(before: JsonObject, after: JsonObject, appointment: JsonObject, activities: Records): void {
  const getCurrent = () => activities.get(String(appointment[activities.keyName])) ?? appointment;
  for (const [child, keyName] of Object.entries(activities.children)) {
    const describe = (item: JsonObject) => JSON.stringify({ ...item, [keyName]: null, CreationDate: null });
    const [oldItems, newItems] = [before, after].map((series) => activities.getItems(series, child));
    const [oldContents, newContents] = [oldItems, newItems].map((items) => new Set(items?.map(describe)));
    for (const item of activities.getItems(appointment, child)) {
      const content = describe(item);
      if (oldContents?.has(content) && !newContents?.has(content)) activities.deleteItem(getCurrent(), child, item);
    }
    for (const item of newItems ?? [])
      if (!oldContents?.has(describe(item))) activities.addItem(getCurrent(), child, item);
  }
}

/**
 * Updates the appointments of a series when the record of the series changes. Past appointments remain as they are, and
 * future ones keep the user's own changes. Deleting a series deletes all of its appointments.
 */
export const updateSeriesAppointments: UpdateOthers = ({ before, after }, find) => {
  const activities = find('activities');
  if (!activities || !(isSeries(before) || isSeries(after))) return;
  if (!after) {
    for (const appointment of findAppointments(before ?? {}, activities)) activities.delete(appointment);
    return;
  }
  if (before) {
    for (const appointment of findFutureAppointments(after, activities)) {
      copyValues(before, after, appointment, activities);
      copyItems(before, after, appointment, activities);
    }
  }
  const hasNewRule = Object.keys({ ...before, ...after }).some(
    (name) => belongsToRule(name) && !isSame(before?.[name], after[name]),
  );
  if (hasNewRule) applyRule({ ...(before && { before }), after }, activities);
  if (!after.RecurTypeCode) separateAppointments(after, activities);
};
