import { unwrap } from 'kxs/kxobservable';
import { util } from 'vkcore';
import type { say } from '../../i18n/forms.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { Changeable, FormField } from '../../layout/layoutField.ts';
import { daysBetween, findEnd, toDay, toLocalIso, toMoment, toUsualTime } from '../../shell/formatting/moments.ts';
import type { Values } from '../../templates/record.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';

const typesWithTimes: readonly string[] = ['appointments', 'callReports'];
const [start, end] = ['ActivityStartDate', 'ActivityEndDate'] as const;
/** Attribute for the start that the user has cleared. Only forms use it. The server doesn't know it. */
const clearedStart = 'ClearedStart';

/** In milliseconds. */
const dayLength = 86_400_000;

const findStart = (values: Values) => values[start] ?? values[clearedStart];

const isWholeDay = (objectType: string, values: Values) =>
  readWholeDays(objectType, { ...values, [start]: findStart(values) }).AllDayFlag === true;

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

/** Describes what the user has entered in the form so far. */
export interface EnteredTimes {
  /** True if they have entered the end, but not yet the start. */
  readonly isOnlyEnd?: boolean;
  /** True if they have typed an end such as "6.30", which can also mean 12 hours earlier or later. */
  readonly isEndHalfOpen?: boolean;
  /** True if they have typed the end together with its day. */
  readonly hasEndDay?: boolean;
}

/**
 * Returns the end that the user has entered before the start, as if they had entered the start first: at the same time on
 * the day of the new start. An end on another day than the previous start stays on its day.
 */
function findEnteredEnd(
  newStart: Date,
  previousStart: Date,
  end: Date,
  { isEndHalfOpen = false, hasEndDay = false }: EnteredTimes,
): Date {
  const isOvernight = end > previousStart && end.getTime() - previousStart.getTime() <= dayLength / 2;
  const keepsDay = daysBetween(previousStart, end) !== 0 && (hasEndDay || !isOvernight);
  const minutes = end.getHours() * 60 + end.getMinutes();
  return findEnd(newStart, {
    time: isEndHalfOpen ? toUsualTime(minutes) : minutes,
    isHalfOpen: isEndHalfOpen,
    day: keepsDay ? toDay(end) : undefined,
  });
}

/** Returns the new start and end of an all-day appointment, in the format that such records require. */
function changeDays(name: string, chosen: Date, from: string, to: string, isOnlyEnd: boolean): Values {
  const firstDay = isOnlyEnd ? chosen : toMoment(from.slice(0, 10));
  const furtherDays = name === end ? 0 : daysBetween(firstDay, toMoment(to.slice(0, 10)));
  const last = new Date(chosen.getFullYear(), chosen.getMonth(), chosen.getDate() + Math.max(0, furtherDays));
  const write = (date: Date, time: string) => `${toLocalIso(date).slice(0, 10)}T${time}${from.slice(19)}`;
  return { ...(name === start && { [start]: write(chosen, '00:00:00') }), [end]: write(last, '23:59:59') };
}

/**
 * Returns the values to write when a field changes. If the start moves, the end moves with it, so that an appointment
 * keeps its duration, unless the user has entered only the end so far, or an end that is too early. All-day appointments
 * remain all-day. Clearing the start before entering another one makes no difference.
 */
export function handleEditEvents(
  objectType: string,
  name: string,
  value: unknown,
  values: Values,
  entered: EnteredTimes = {},
): Values {
  const [from, to] = [findStart(values), values[end]];
  const isTime = typesWithTimes.includes(objectType) && (name === start || name === end);
  if (isTime && name === start && !value) return { [start]: value, [clearedStart]: from };
  if (!isTime || typeof value !== 'string' || typeof from !== 'string' || typeof to !== 'string')
    return { [name]: value };
  const [chosen, oldStart, oldEnd] = [toMoment(value), toMoment(from), toMoment(to)];
  if (isWholeDay(objectType, values)) return changeDays(name, chosen, from, to, entered.isOnlyEnd === true);
  if (name === end) return { [end]: value };
  const duration = util.getClockDuration(oldStart, oldEnd);
  const newEnd =
    entered.isOnlyEnd || duration < 0
      ? findEnteredEnd(chosen, oldStart, oldEnd, entered)
      : util.addClockDuration(chosen, duration);
  const hasMoved = !Number.isNaN(newEnd.getTime()) && newEnd.getTime() !== oldEnd.getTime();
  return { [start]: value, ...(hasMoved && { [end]: newEnd.toISOString() }) };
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

/** Whether the user has entered the end of an appointment, but not its start. */
export const wasOnlyEndEntered = (hasEntered: (name: string) => boolean): boolean =>
  hasEntered(end) && !hasEntered(start);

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
