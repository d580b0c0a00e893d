import { type ClockOffset, fromLocalTime, localOffset, toLocalTime } from './localTime.ts';

/** Finest first. */
export const TIME_UNITS = ['seconds', 'minutes', 'hours', 'days', 'weeks', 'months', 'quarters', 'years'] as const;

export type TimeUnit = (typeof TIME_UNITS)[number];

/** Distance between two labels of a time axis. */
export interface TimeStep {
  readonly unit: TimeUnit;
  readonly count: number;
}

const DAY = 86_400_000;

const typicalLengths: Readonly<Record<TimeUnit, number>> = {
  seconds: 1000,
  minutes: 60_000,
  hours: 3_600_000,
  days: DAY,
  weeks: 7 * DAY,
  months: 30.436875 * DAY,
  quarters: 91.310625 * DAY,
  years: 365.2425 * DAY,
};

/** Possible distances between two labels. Larger distances are in the next coarser unit. */
const roundCounts: Readonly<Record<TimeUnit, readonly number[]>> = {
  seconds: [1, 2, 5, 10, 15, 30],
  minutes: [1, 2, 5, 10, 15, 30],
  hours: [1, 2, 3, 6, 12],
  days: [1, 2, 3],
  weeks: [1, 2, 4],
  months: [1, 2, 3, 6],
  quarters: [1, 2],
  years: [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000, 10_000, 100_000, 1_000_000],
};

const coarserUnits: Readonly<Partial<Record<TimeUnit, TimeUnit>>> = {
  seconds: 'minutes',
  minutes: 'hours',
  hours: 'days',
  days: 'weeks',
  weeks: 'months',
  months: 'years',
  quarters: 'years',
};

/** Returns the usual length of a step in milliseconds. */
export const getTypicalLength = ({ unit, count }: TimeStep): number => count * typicalLengths[unit];

/**
 * Returns the finest step that `isAccepted` accepts, from one `unit` upward. If it accepts none, returns the coarsest
 * step.
 */
export function findRoundStep(unit: TimeUnit, isAccepted: (step: TimeStep) => boolean): TimeStep {
  let step: TimeStep = { unit, count: 1 };
  for (let name: TimeUnit | undefined = unit; name; name = coarserUnits[name]) {
    for (const count of roundCounts[name]) {
      step = { unit: name, count };
      if (isAccepted(step)) return step;
    }
  }
  return step;
}

/** Returns a number for the unit that contains the time. Consecutive months, for example, have consecutive numbers. */
export function getUnitNumber(localTime: number, unit: TimeUnit): number {
  if (typicalLengths[unit] <= DAY) return Math.floor(localTime / typicalLengths[unit]);
  const date = new Date(localTime);
  const year = date.getUTCFullYear();
  if (unit === 'years') return year;
  return unit === 'months' ? 12 * year + date.getUTCMonth() : 4 * year + Math.floor(date.getUTCMonth() / 3);
}

/** Leaves out times that clocks have already shown. When they go back, they show an hour twice. */
export function skipRepeatedTimes(times: readonly number[], offset: ClockOffset = localOffset): readonly number[] {
  let latest = Number.NEGATIVE_INFINITY;
  return times.filter((time) => {
    const localTime = toLocalTime(time, offset);
    if (localTime <= latest) return false;
    latest = localTime;
    return true;
  });
}

export interface StepOrigin {
  /** Days and weeks are counted from here, so that labels don't depend on the visible range. */
  readonly origin: number;
  /** The time before the first one in the list, even if it isn't visible. */
  readonly previous: number;
  readonly offset?: ClockOffset;
}

/**
 * Returns the first of the times in each step, as clocks and calendars count them: every six hours from midnight, or
 * every three months from New Year.
 */
export function filterStepStarts(
  times: readonly number[],
  { unit, count }: TimeStep,
  { origin, previous, offset = localOffset }: StepOrigin,
): readonly number[] {
  const [countedUnit, length] = unit === 'weeks' ? (['days', 7 * count] as const) : [unit, count];
  const first = countedUnit === 'days' ? getUnitNumber(toLocalTime(origin, offset), 'days') : 0;
  const getStep = (time: number) =>
    Math.floor((getUnitNumber(toLocalTime(time, offset), countedUnit) - first) / length);
  const isTimeOfDay = typicalLengths[unit] < DAY;
  let latest = getStep(previous);
  return skipRepeatedTimes(times, offset).filter((time) => {
    const step = getStep(time);
    if (step === latest) return false;
    latest = step;
    // If the clocks skip 2 AM, 3 AM doesn't replace it.
    const start = step * getTypicalLength({ unit, count });
    return !isTimeOfDay || toLocalTime(fromLocalTime(start, offset), offset) === start;
  });
}
