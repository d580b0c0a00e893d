import { type ClockOffset, fromLocalTime, localOffset, toLocalTime } from '../../plx/time/localTime.ts';
import { getTypicalLength, type TimeUnit } from '../../plx/time/timeSteps.ts';

export const TIME_SECOND = 1000;
export const TIME_MINUTE = 60 * TIME_SECOND;
export const TIME_HOUR = 60 * TIME_MINUTE;
export const TIME_DAY = 24 * TIME_HOUR;
// Months and years vary in length, also by an hour when daylight saving time starts or ends.
export const TIME_MONTH_MIN = 28 * TIME_DAY - TIME_HOUR;
export const TIME_MONTH_MAX = 31 * TIME_DAY + TIME_HOUR;
export const TIME_YEAR_MIN = 365 * TIME_DAY - TIME_HOUR;
export const TIME_YEAR_MAX = 366 * TIME_DAY + TIME_HOUR;

/** Length of the day on which daylight saving time starts. */
const SHORTEST_DAY = TIME_DAY - TIME_HOUR;

const units: readonly (readonly [TimeUnit, number])[] = [
  ['years', TIME_YEAR_MIN],
  ['months', TIME_MONTH_MIN],
  ['days', SHORTEST_DAY],
  ['hours', TIME_HOUR],
  ['minutes', TIME_MINUTE],
];

const steps: readonly (readonly [range: number, step: number])[] = [
  [6 * TIME_YEAR_MIN, TIME_YEAR_MIN],
  [6 * TIME_MONTH_MIN, TIME_MONTH_MIN],
  [6 * TIME_DAY - TIME_HOUR, TIME_DAY],
  [TIME_DAY, 3 * TIME_HOUR],
  [6 * TIME_HOUR, TIME_HOUR],
  [TIME_HOUR, 15 * TIME_MINUTE],
  [30 * TIME_MINUTE, 5 * TIME_MINUTE],
  [6 * TIME_MINUTE, TIME_MINUTE],
  [TIME_MINUTE, 15 * TIME_SECOND],
  [30 * TIME_SECOND, 5 * TIME_SECOND],
];

/** Returns the unit in which neighboring labels of an axis differ. */
export function getGranularity(range: number, step = 0): TimeUnit {
  return units.find(([, length]) => step >= length || range >= 6 * length)?.[0] ?? 'seconds';
}

/** Returns the distance between labels that suits the visible range. */
export function getStepFor(range: number): number {
  return steps.find(([from]) => range >= from)?.[1] ?? TIME_SECOND;
}

/** Returns the times from `min` to `max` at which clocks show a multiple of the step, counted from January 1. */
export function getRegularTimes(
  min: number,
  max: number,
  step: number,
  offset: ClockOffset = localOffset,
): readonly number[] {
  const localMin = toLocalTime(min, offset);
  const year = new Date(localMin).getUTCFullYear();
  const times: number[] = [];
  const addTime = (localTime: number): boolean => {
    const time = fromLocalTime(localTime, offset);
    // Clocks skip some local times when daylight saving time starts. A day whose midnight is skipped still counts.
    const exists = step >= SHORTEST_DAY || toLocalTime(time, offset) === localTime;
    if (exists && time >= min && time <= max) times.push(time);
    return time <= max;
  };
  const monthsPerStep = step >= TIME_YEAR_MIN && step <= TIME_YEAR_MAX ? 12 : 1;
  if (monthsPerStep === 12 || (step >= TIME_MONTH_MIN && step <= TIME_MONTH_MAX)) {
    for (let month = 0; addTime(Date.UTC(year, month)); ) month += monthsPerStep;
    return times;
  }
  const newYear = Date.UTC(year, 0);
  const start = newYear + Math.ceil((localMin - newYear) / step) * step;
  if (step > TIME_HOUR) {
    for (let localTime = start; addTime(localTime); ) localTime += step;
    return times;
  }
  // Steps of up to an hour count elapsed time, so that none is skipped when the clocks go back.
  let lastOffset = offset(min);
  for (let time = min + (start - localMin); time <= max; time += step) {
    // On Lord Howe Island, the clocks change by half an hour.
    const shift = (toLocalTime(time, offset) - newYear) % step;
    if (offset(time) !== lastOffset && shift !== 0) time += step - shift;
    lastOffset = offset(time);
    if (time <= max) times.push(time);
  }
  return times;
}

/** Returns the number of years, months or other units between two times. */
export function countUnits(from: number, to: number, unit: TimeUnit, offset: ClockOffset = localOffset): number {
  const [first, second] = [new Date(toLocalTime(from, offset)), new Date(toLocalTime(to, offset))];
  const years = second.getUTCFullYear() - first.getUTCFullYear();
  if (unit === 'years') return years;
  if (unit === 'months') return 12 * years + second.getUTCMonth() - first.getUTCMonth();
  // In local time, a day always has 24 hours.
  if (unit === 'days') return Math.round((second.getTime() - first.getTime()) / TIME_DAY);
  return Math.round((to - from) / getTypicalLength({ unit, count: 1 }));
}

/** Moves a time by a number of units. Days, months and years keep the time of day. */
function addUnits(time: number, count: number, unit: TimeUnit, offset: ClockOffset): number {
  const localTime = toLocalTime(time, offset);
  if (unit === 'days') return fromLocalTime(localTime + count * TIME_DAY, offset);
  if (unit !== 'months' && unit !== 'years') return time + count * getTypicalLength({ unit, count: 1 });
  const start = new Date(localTime);
  const months = unit === 'years' ? 12 * count : count;
  const firstOfMonth = new Date(localTime);
  firstOfMonth.setUTCMonth(start.getUTCMonth() + months, 1);
  const lastDay = new Date(firstOfMonth).setUTCMonth(firstOfMonth.getUTCMonth() + 1, 0);
  return fromLocalTime(Math.min(lastDay, firstOfMonth.getTime() + (start.getUTCDate() - 1) * TIME_DAY), offset);
}

/** Fills gaps in the data with the missing times, so that all intervals are equal. */
export function fillGaps(
  times: readonly number[],
  unit: TimeUnit,
  offset: ClockOffset = localOffset,
): readonly number[] {
  const intervals = times.slice(1).map((time, index) => countUnits(times[index] ?? time, time, unit, offset));
  const lengths = new Set(intervals.filter((interval) => interval > 0));
  if (lengths.size < 2) return times;
  const commonInterval = [...lengths].reduce(greatestCommonDivisor);
  return times.flatMap((time, index) => {
    const [previous, interval] = [times[index - 1], intervals[index - 1] ?? 0];
    if (previous === undefined || interval <= commonInterval) return time;
    const missingTimes = Array.from({ length: interval / commonInterval - 1 }, (_, part) =>
      addUnits(previous, (part + 1) * commonInterval, unit, offset),
    );
    return [...missingTimes.filter((missingTime) => missingTime < time), time];
  });
}

function greatestCommonDivisor(a: number, b: number): number {
  return b === 0 ? a : greatestCommonDivisor(b, a % b);
}
