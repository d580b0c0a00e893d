import { type ClockOffset, fromLocalTime, localOffset, toLocalTime } from './localTime.ts';

export const TIME_SECOND = 1000;
export const TIME_MINUTE = 60 * TIME_SECOND;
export const TIME_HOUR = 60 * TIME_MINUTE;
export const TIME_DAY = 24 * TIME_HOUR;
// Months and years vary in length, also by an hour when daylight saving time starts or ends.
export const TIME_MONTH_MIN = 28 * TIME_DAY - TIME_HOUR;
export const TIME_MONTH_MAX = 31 * TIME_DAY + TIME_HOUR;
export const TIME_YEAR_MIN = 365 * TIME_DAY - TIME_HOUR;
export const TIME_YEAR_MAX = 366 * TIME_DAY + TIME_HOUR;

export type Granularity = 'year' | 'month' | 'day' | 'hour' | 'minute' | 'second';

/** Length of the day on which daylight saving time starts. */
const SHORTEST_DAY = TIME_DAY - TIME_HOUR;

const units: readonly (readonly [Granularity, number])[] = [
  ['year', TIME_YEAR_MIN],
  ['month', TIME_MONTH_MIN],
  ['day', SHORTEST_DAY],
  ['hour', TIME_HOUR],
  ['minute', TIME_MINUTE],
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

const times = (numbers: readonly number[], factor: number) => numbers.map((number) => factor * number);

const roundSixtieths = [1, 2, 5, 10, 15, 30];
const roundDays = [1, 2, 3, 7, 14, 28];
const roundHours = [1, 2, 3, 6, 12, ...times(roundDays, 24)];
const roundMinutes = [...roundSixtieths, ...times(roundHours, 60)];
const roundYears = [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000];

/** Round distances between labels, in each unit. */
export const roundDistances: Readonly<Record<Granularity, readonly number[]>> = {
  year: roundYears,
  month: [1, 2, 3, 6, ...times(roundYears, 12)],
  day: roundDays,
  hour: roundHours,
  minute: roundMinutes,
  second: [...roundSixtieths, ...times(roundMinutes, 60)],
};

/** Returns the unit in which neighboring labels of an axis differ. */
export function getGranularity(range: number, step = 0): Granularity {
  return units.find(([, length]) => step >= length || range >= 6 * length)?.[0] ?? 'second';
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
    // An hour that the clocks skip would otherwise add the same time twice.
    if (time >= min && time <= max && time !== times.at(-1)) times.push(time);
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
  // Steps of up to an hour count elapsed time. They still fall on full hours, and skip none when the clocks go back.
  for (let time = min + (start - localMin); time <= max; time += step) times.push(time);
  return times;
}

/** Returns the number of years, months or other units between two times. */
export function countUnits(from: number, to: number, unit: Granularity, offset: ClockOffset = localOffset): number {
  const [first, second] = [new Date(toLocalTime(from, offset)), new Date(toLocalTime(to, offset))];
  const years = second.getUTCFullYear() - first.getUTCFullYear();
  if (unit === 'year') return years;
  if (unit === 'month') return 12 * years + second.getUTCMonth() - first.getUTCMonth();
  // In local time, a day always has 24 hours.
  if (unit === 'day') return Math.round((second.getTime() - first.getTime()) / TIME_DAY);
  return Math.round((to - from) / (units.find(([name]) => name === unit)?.[1] ?? TIME_SECOND));
}

/** Returns the number of the year, month or other unit that clocks and calendars show. */
export function getUnitNumber(time: number, unit: Granularity, offset: ClockOffset = localOffset): number {
  const localTime = toLocalTime(time, offset);
  const date = new Date(localTime);
  if (unit === 'year') return date.getUTCFullYear();
  if (unit === 'month') return 12 * date.getUTCFullYear() + date.getUTCMonth();
  return Math.floor(localTime / { day: TIME_DAY, hour: TIME_HOUR, minute: TIME_MINUTE, second: TIME_SECOND }[unit]);
}

/** Fills gaps in the data with the missing times, so that all intervals are equal. */
export function fillGaps(
  times: readonly number[],
  unit: Granularity,
  offset: ClockOffset = localOffset,
): readonly number[] {
  const intervals = times.slice(1).map((time, index) => countUnits(times[index] ?? time, time, unit, offset));
  const lengths = new Set(intervals.filter((interval) => interval > 0));
  if (lengths.size < 2) return times;
  const commonInterval = [...lengths].reduce(greatestCommonDivisor);
  return times.flatMap((time, index) => {
    const [previous, interval] = [times[index - 1], intervals[index - 1] ?? 0];
    if (previous === undefined || interval <= commonInterval) return time;
    const count = interval / commonInterval;
    const missingTimes = Array.from({ length: count - 1 }, (_, part) => {
      return Math.round(previous + ((part + 1) * (time - previous)) / count);
    });
    return [...missingTimes, time];
  });
}

function greatestCommonDivisor(a: number, b: number): number {
  return b === 0 ? a : greatestCommonDivisor(b, a % b);
}
