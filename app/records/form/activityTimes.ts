import { unwrap } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import type { say } from '../../i18n/forms.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { Changeable, FormField } from '../../layout/layoutField.ts';
import { daysBetween, toLocalIso, toMoment } from '../../shell/formatting/moments.ts';
import type { Values } from '../../templates/record.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';

const typesWithTimes: readonly string[] = ['appointments', 'callReports'];
const [start, end] = ['ActivityStartDate', 'ActivityEndDate'] as const;

/** In milliseconds. */
const dayLength = 86_400_000;

const isWholeDay = (objectType: string, values: Values) => readWholeDays(objectType, values).AllDayFlag === true;

/** Hides the times of all-day activities. */
export function handleAllDayFlag(objectType: string, fields: readonly FormField[], values: Values): void {
  if (!typesWithTimes.includes(objectType)) return;
  for (const { name, dateOnly } of fields) {
    if (dateOnly && (name === start || name === end)) dateOnly.value = isWholeDay(objectType, values);
  }
}

/** Times of calls and emails that users log afterwards, by type. */
const pastTimes: Readonly<Record<string, string | undefined>> = {
  interactions: 'StartTime',
  wrapUps: 'StartTime',
  conversationMessages: 'SentDate',
  callReports: start,
};

/** Whether the record describes something that has already happened. Only reports can also be planned. */
const isPast = (objectType: string, { StatusCode }: Values) =>
  objectType !== 'callReports' || StatusCode === 'COMPLETE';

/**
 * Returns an error message if the end is before the start, or if a logged call, visit or email is in the future.
 * Undefined if the value is valid.
 */
export function validateTimes(
  objectType: string,
  { name, readonly }: { readonly name: string; readonly readonly: Changeable<boolean> },
  values: Values,
): KeyOf<typeof say> | undefined {
  const isInFuture = pastTimes[objectType] === name && Date.parse(String(values[name])) > Date.now();
  if (isInFuture && isPast(objectType, values)) return 'errorMessages.IN_FUTURE';
  const { [start]: from, [end]: to } = values;
  if (!typesWithTimes.includes(objectType) || name !== end || unwrap(readonly)) return undefined;
  const endsBeforeStart = typeof from === 'string' && typeof to === 'string' && Date.parse(to) < Date.parse(from);
  return endsBeforeStart ? 'errorMessages.ENDS_BEFORE_START' : undefined;
}

/**
 * Returns the end of a new appointment whose end the user has entered before its start. If it's before the start, returns
 * the first such time after it: the end was combined with the proposed day, and possibly with the wrong half of the day.
 */
function findEndAfter(newStart: string, enteredEnd: string): string {
  const [from, to] = [newStart, enteredEnd].map((time) => Date.parse(time));
  if (from === undefined || to === undefined || to > from) return enteredEnd;
  const length = dayLength - ((from - to) % dayLength || dayLength);
  return new Date(from + (length % (dayLength / 2))).toISOString();
}

/**
 * Returns the values to write when a field changes. If the start moves, the end moves with it, so that an appointment
 * keeps its duration. All-day appointments remain all-day. `hasOnlyEnd` is true if the user has entered the end, but not
 * yet the start.
 */
export function handleEditEvents(
  objectType: string,
  name: string,
  value: unknown,
  values: Values,
  hasOnlyEnd = false,
): Values {
  const [from, to] = [values[start], values[end]];
  const isTime = typesWithTimes.includes(objectType) && (name === start || name === end);
  if (!isTime || typeof value !== 'string' || typeof from !== 'string' || typeof to !== 'string')
    return { [name]: value };
  if (isWholeDay(objectType, values)) {
    const chosen = new Date(value);
    const furtherDays = name === start ? daysBetween(toMoment(from.slice(0, 10)), toMoment(to.slice(0, 10))) : 0;
    const last = new Date(chosen.getFullYear(), chosen.getMonth(), chosen.getDate() + Math.max(0, furtherDays));
    const write = (date: Date, time: string) => `${toLocalIso(date).slice(0, 10)}T${time}${from.slice(19)}`;
    return { ...(name === start && { [start]: write(chosen, '00:00:00') }), [end]: write(last, '23:59:59') };
  }
  if (name === start && hasOnlyEnd) return { [start]: value, [end]: findEndAfter(value, to) };
  const duration = Date.parse(to) - Date.parse(from);
  if (name === end && duration < dayLength && Date.parse(value) - Date.parse(from) >= dayLength) {
    // A typed time gets the day of the previous end, which was after midnight.
    const previousDay = toMoment(value);
    previousDay.setDate(previousDay.getDate() - 1);
    return { [end]: daysBetween(toMoment(to), toMoment(value)) === 0 ? previousDay.toISOString() : value };
  }
  const newEnd = Date.parse(value) + duration;
  const dayOfEnd = toMoment(to);
  const wasSameDay = daysBetween(toMoment(from), dayOfEnd) === 0;
  if (name === start && duration < 0 && wasSameDay && daysBetween(toMoment(value), dayOfEnd) !== 0) {
    // The user has entered an end that was too early, and now another day.
    const endOnNewDay = toMoment(value);
    endOnNewDay.setHours(dayOfEnd.getHours(), dayOfEnd.getMinutes());
    return { [start]: value, [end]: endOnNewDay.toISOString() };
  }
  // If the end is before the start, or on the new day and not on the old one, the user has entered the end first. That
  // end must not move.
  const isEndEnteredFirst =
    duration < 0 ||
    (Date.parse(value) <= Date.parse(to) && daysBetween(toMoment(value), dayOfEnd) === 0 && !wasSameDay);
  return name === start && !isEndEnteredFirst && Number.isFinite(newEnd)
    ? { [start]: value, [end]: new Date(newEnd).toISOString() }
    : { [name]: value };
}

/**
 * If the user has changed only the start or only the end, returns the unchanged one in another format, so that it
 * counts as changed and is saved, too. If only one of them were sent, the server could combine the user's start with
 * the end of a colleague who has moved the record.
 */
export function keepTimesTogether(objectType: string, values: Values, before: Values): Values {
  if (!typesWithTimes.includes(objectType)) return {};
  const [unchanged, ...others] = [start, end].filter((name) => values[name] === before[name]);
  const time = unchanged && others.length === 0 ? values[unchanged] : undefined;
  if (!unchanged || typeof time !== 'string') return {};
  if (/[+-]00:?00$/.test(time)) return { [unchanged]: time.replace(/[+-]00:?00$/, 'Z') };
  if (time.endsWith('Z')) return { [unchanged]: time.replace(/Z$/, '+00:00') };
  // The times of all-day appointments allow no other format.
  return isWholeDay(objectType, before) ? {} : { [unchanged]: new Date(time).toISOString() };
}

/**
 * Returns the names of edited fields, including both the start and the end if the user has edited one of them. A newer
 * version of the record must not replace the other one, or an appointment could get the user's start and a colleague's
 * end.
 */
export const joinTimes = (objectType: string, editedFields: readonly string[]): readonly string[] =>
  typesWithTimes.includes(objectType) && [start, end].some((name) => editedFields.includes(name))
    ? [...editedFields, start, end]
    : editedFields;

/** Whether the user has entered the end of a new appointment, but not its start. */
export const wasOnlyEndEntered = (row: model.Row, hasEntered: (name: string) => boolean): boolean =>
  row.isNewRow() && hasEntered(end) && !hasEntered(start);

/** Whether the user has changed the start or the end of an appointment or call. */
export const hasNewTimes = (objectType: string, values: Values, before: Values): boolean =>
  typesWithTimes.includes(objectType) && (values[start] !== before[start] || values[end] !== before[end]);

/**
 * Combines the user's new times with those of a colleague who has moved the record in the meantime. If the user has
 * changed the start, returns this time on the colleague's day. If the user has changed only the end, returns the
 * colleague's start with the user's duration. Empty if the user's times can stay, for example because the user has
 * chosen another day.
 */
export function followMove(objectType: string, values: Values, before: Values, newer: Values): Values {
  if (!hasNewTimes(objectType, values, before)) return {};
  const [own, previous, current] = [values, before, newer].map((each) =>
    toMoment(String(readWholeDays(objectType, each)[start] ?? '')),
  );
  if (!own || !previous || !current) return {};
  const followed = new Date(current);
  if (own.getTime() !== previous.getTime()) {
    if (daysBetween(previous, own) !== 0 || daysBetween(previous, current) === 0) return {};
    followed.setHours(own.getHours(), own.getMinutes());
  } else if (current.getTime() === previous.getTime()) return {};
  return Number.isNaN(followed.getTime()) ? {} : handleEditEvents(objectType, start, followed.toISOString(), values);
}

/** Returns the values that move a new appointment to another day, at the same time of day. */
export function moveToDay(objectType: string, day: string, values: Values, now = new Date()): Values {
  const time = new Date(String(values[start]));
  const newStart = toMoment(day);
  // New appointments begin within the next hour. Shortly before midnight, that is tomorrow: moved back to today, the
  // appointment would be over.
  if (daysBetween(now, newStart) === 0) return {};
  newStart.setHours(time.getHours(), time.getMinutes());
  return Number.isNaN(newStart.getTime()) ? {} : handleEditEvents(objectType, start, newStart.toISOString(), values);
}
