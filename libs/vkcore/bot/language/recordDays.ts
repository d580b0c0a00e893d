import dayjs, { type Dayjs } from 'dayjs';
import { isObject } from '../../runtime/isObject.ts';
import type { BotEntities, EntityValue } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { valuesOf } from './entities.ts';

const { DATE_ENTITY, DURATION_ENTITY } = BotEntity;
const WEEK = 7;

const sinceMonday = (day: Dayjs): number => (day.day() + 6) % 7;

/**
 * Returns the day that "Thursday" or "the 25th" is for a record of `day`: the one in the same week or month. Undefined if
 * the user could also mean another one. `spoken` is the next such day from today, or the last one for reports.
 */
function findDay(spoken: Dayjs, day: Dayjs, unit: 'week' | 'month'): Dayjs | undefined {
  const today = dayjs().startOf('day');
  const direction = spoken.isBefore(today) ? -1 : 1;
  const daysFrom = (from: Dayjs, to: Dayjs) => to.startOf('day').diff(from.startOf('day'), 'day') * direction;
  const sameUnit = unit === 'week' ? day.add(sinceMonday(spoken) - sinceMonday(day), 'day') : day.date(spoken.date());
  // Overdue tasks are moved to a day from now on, and so are others if that day of their week is over.
  if (daysFrom(today, day) < 0 || sameUnit.isSame(spoken, 'day') || daysFrom(today, sameUnit) <= 0) return spoken;
  // There's no February 31. And on a Wednesday, "Friday" can be that of this week or the next one.
  if (sameUnit.date() !== spoken.date() && unit === 'month') return undefined;
  if (daysFrom(today, day) < WEEK) return undefined;
  // From a Friday, "Monday" can be the one before or after it, but "Thursday" is the one before.
  const distance = daysFrom(sameUnit, day);
  const isAsNear = 2 * distance > daysFrom(day, sameUnit.add(direction, unit));
  return distance > 0 && isAsNear ? undefined : sameUnit;
}

/** Returns the value for a record of `day`, or undefined if it isn't clear which day that is. */
function moveToDay(value: EntityValue, day: number): EntityValue | undefined {
  if (!isObject(value) || !value.repeats) return value;
  const [from, to] = [Number(value.startDate), Number(value.endDate)];
  const unit = value.repeats === 'week' || value.repeats === 'month' ? value.repeats : undefined;
  const newDay = unit ? findDay(dayjs(from), dayjs(day), unit) : dayjs(day);
  if (!newDay) return undefined;
  const startDate = newDay.toDate().setHours(new Date(from).getHours(), new Date(from).getMinutes(), 0, 0);
  return { ...value, startDate, endDate: startDate + to - from };
}

/**
 * Moves "in the afternoon" to the day of a record, and "Thursday" and "the 25th" into its week and month. Other days and
 * periods stay the same. Undefined if a day isn't clear.
 */
export function moveToRecord(values: BotEntities, day: number): BotEntities | undefined {
  const moved: Record<string, EntityValue[]> = {};
  for (const name of [DATE_ENTITY, DURATION_ENTITY]) {
    const days = valuesOf(values, name).map((value) => moveToDay(value, day));
    const clearDays = days.filter((value) => value !== undefined);
    if (clearDays.length < days.length) return undefined;
    if (days.length > 0) moved[name] = clearDays;
  }
  return { ...values, ...moved };
}
