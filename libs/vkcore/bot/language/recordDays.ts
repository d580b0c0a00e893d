import dayjs, { type Dayjs } from 'dayjs';
import { isObject } from '../../runtime/isObject.ts';
import type { BotEntities, EntityValue } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { valuesOf } from './entities.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY } = BotEntity;
const WEEK = 7;

type Unit = 'week' | 'month';

const sinceMonday = (day: Dayjs): number => (day.day() + 6) % 7;
const toSameWeekday = (day: Dayjs, weekday: Dayjs): Dayjs => day.add(sinceMonday(weekday) - sinceMonday(day), 'day');
const daysBetween = (from: Dayjs, to: Dayjs): number => to.startOf('day').diff(from.startOf('day'), 'day');

/** Returns the next day after another one, or the last one before it, with the same weekday or number as `spoken`. */
function findNext(spoken: Dayjs, from: Dayjs, unit: Unit, direction: number): Dayjs {
  let day = from.add(direction, 'day');
  while (unit === 'week' ? day.day() !== spoken.day() : day.date() !== spoken.date()) day = day.add(direction, 'day');
  return day;
}

/**
 * Returns the day that "Thursday" or "the 25th" is for a record of `day`: the one in the same week or month. Undefined if
 * the user could also mean another one. `spoken` is the next such day from today, or the last one for reports.
 */
export function findDay(spoken: Dayjs, day: Dayjs, unit: Unit): Dayjs | undefined {
  const today = dayjs().startOf('day');
  const direction = spoken.isBefore(today) ? -1 : 1;
  const daysFrom = (from: Dayjs, to: Dayjs) => daysBetween(from, to) * direction;
  const sameUnit = unit === 'week' ? toSameWeekday(day, spoken) : day.date(spoken.date());
  // Overdue tasks are moved to a day from now on, and so are others if that day of their week is over.
  if (daysFrom(today, day) < 0 || daysFrom(today, sameUnit) <= 0) return spoken;
  const next = sameUnit.add(direction, unit);
  const [distance, distanceToNext] = [daysFrom(sameUnit, day), daysFrom(day, next)];
  // From a weekend, "Monday" is the one after it.
  if (unit === 'week' && distance - distanceToNext >= 3) return next;
  if (sameUnit.isSame(spoken, 'day')) return distance > distanceToNext ? undefined : spoken;
  // There's no February 31. And on a Wednesday, "Friday" can be that of this week or the next one.
  if (unit === 'month' && sameUnit.date() !== spoken.date()) return undefined;
  if (daysFrom(today, day) < WEEK) return undefined;
  // From a Friday, "Monday" can be the one before or after it, but "Thursday" is the one before.
  return distance > 0 && 2 * distance > distanceToNext ? undefined : sameUnit;
}

/** Returns the day of a new value for a record of `day`. Undefined if it isn't clear. */
function findNewDay(value: Readonly<Record<string, unknown>>, day: Dayjs, isFromToday: boolean): Dayjs | undefined {
  const [from, to] = [dayjs(Number(value.startDate)), dayjs(Number(value.endDate))];
  const { repeats, direction } = value;
  if (repeats === 'day') return day;
  if (repeats === 'week' || repeats === 'month') {
    if (typeof direction !== 'number') {
      if (isFromToday && repeats === 'week') return from;
      // For a task of January 27, "the 11th" is also in January, even if February 11 is nearer.
      return findDay(from, day, repeats) ?? (isFromToday && from.isSame(day, 'month') ? from : undefined);
    }
    const today = dayjs();
    return findNext(from, direction > 0 && day.isBefore(today) ? today : day, repeats, direction);
  }
  // "Move it to next week" keeps the weekday.
  return daysBetween(from, to) === WEEK - 1 ? toSameWeekday(from, day) : from;
}

/** Returns the value for a record of `day`, or undefined if it isn't clear which day that is. */
function moveToDay(
  value: EntityValue,
  day: number,
  { hasTime, isFromToday }: { readonly hasTime: boolean; readonly isFromToday: boolean },
): EntityValue | undefined {
  if (!isObject(value) || typeof value.startDate !== 'number') return value;
  const [from, to] = [dayjs(value.startDate), dayjs(Number(value.endDate))];
  const dayOfWeek = findNewDay(value, dayjs(day), isFromToday);
  // "Move it to Friday" is about another Friday than the record's own, unlike "make it Friday at 3".
  const isSame = value.repeats === 'week' && !hasTime && dayOfWeek?.isSame(day, 'day');
  const newDay = isSame ? from : dayOfWeek;
  if (!newDay) return undefined;
  const startDate = newDay.hour(from.hour()).minute(from.minute()).second(0).millisecond(0).valueOf();
  const length = daysBetween(from, to) === WEEK - 1 ? dayjs(startDate).endOf('day').diff(startDate) : to.diff(from);
  return { ...value, startDate, endDate: startDate + length };
}

/** Whether the record has the time that the user wants to change, as in "move it from 10 to 11" or "from Monday". */
function hasFormerTime(value: EntityValue, time: number): boolean {
  const former = isObject(value) ? value.former : undefined;
  if (!isObject(former)) return true;
  const [spoken, present] = [dayjs(Number(former.startDate ?? former.date)), dayjs(time)];
  if (former.repeats === 'week') return spoken.day() === present.day();
  if (former.repeats === 'month') return spoken.date() === present.date();
  if (former.startDate !== undefined) return !present.isBefore(spoken) && !present.isAfter(Number(former.endDate));
  return spoken.minute() === present.minute() && spoken.hour() % 12 === present.hour() % 12;
}

/**
 * Moves "in the afternoon" to the day of a record, and "Thursday" and "the 25th" into its week and month. Other days and
 * periods stay the same. With `isFromToday`, "Thursday" is the next one from today. Undefined if a day isn't clear, or
 * the record isn't at the time that the user wants to change.
 */
export function moveToRecord(values: BotEntities, time: number, isFromToday = false): BotEntities | undefined {
  if (!valuesOf(values, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).every((value) => hasFormerTime(value, time)))
    return undefined;
  const hasTime = valuesOf(values, TIME_ENTITY).length > 0;
  const moved: Record<string, EntityValue[]> = {};
  for (const name of [DATE_ENTITY, DURATION_ENTITY]) {
    const days = valuesOf(values, name).map((value) => moveToDay(value, time, { hasTime, isFromToday }));
    const clearDays = days.filter((value) => value !== undefined);
    if (clearDays.length < days.length) return undefined;
    if (days.length > 0) moved[name] = clearDays;
  }
  return { ...values, ...moved };
}

/** Returns 1 for "postpone it to Monday", and -1 for "bring it forward to Monday". 0 if the user doesn't say. */
export const directionOf = (values: BotEntities): number =>
  valuesOf(values, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY)
    .map((value) => (isObject(value) ? Number(value.direction ?? 0) : 0))
    .find(Boolean) ?? 0;
