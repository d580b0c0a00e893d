import type { TimeScaleName } from '../scales.ts';

const DAY = 86_400_000;

const typicalLengths: Readonly<Record<TimeScaleName, number>> = {
  seconds: 1000,
  minutes: 60_000,
  hours: 3_600_000,
  days: DAY,
  weeks: 7 * DAY,
  months: 30.436875 * DAY,
  quarters: 91.310625 * DAY,
  years: 365.2425 * DAY,
};

/** A Monday, so that steps of whole weeks begin on Mondays. */
const MONDAY = 4 * DAY;

const roundSeconds = [2, 5, 10, 15, 30];
const roundHours = [1, 2, 3, 6, 12, 24, 2 * 24, 7 * 24, 14 * 24, 28 * 24];
const roundYears = [1, 2, 5, 10, 50, 100];

interface Clock {
  /** Round numbers of intervals between two labels. */
  readonly strides: readonly number[];
  /** Returns the number of an interval. Labelled intervals have a multiple of the stride. */
  readonly read: (start: number) => number;
}

const countLocal = (unit: number) => (start: number) =>
  Math.round((start - new Date(start).getTimezoneOffset() * 60_000 - MONDAY) / unit);
const countMonths = (start: number) => 12 * new Date(start).getFullYear() + new Date(start).getMonth();
const times = (strides: readonly number[], factor: number) => strides.map((stride) => factor * stride);

/** Scales whose labels prefer round times: every fifth minute instead of every fourth. */
const clocks: Readonly<Partial<Record<TimeScaleName, Clock>>> = {
  seconds: {
    strides: [...roundSeconds, 60, ...times(roundSeconds, 60), ...times(roundHours, 3600)],
    read: countLocal(1000),
  },
  minutes: { strides: [...roundSeconds, ...times(roundHours, 60)], read: countLocal(60_000) },
  hours: { strides: roundHours, read: countLocal(3_600_000) },
  months: { strides: [2, 3, 6, ...times(roundYears, 12)], read: countMonths },
  quarters: { strides: [2, ...times(roundYears, 4)], read: (start) => countMonths(start) / 3 },
};

/** Keeps rounding errors from hiding the labels of intervals that are exactly as long as measured. */
const TOLERANCE = 0.005;

interface LabelSpace {
  /** Length that a label needs, in pixels. */
  readonly needed: number;
  readonly timePerPixel: number;
  /** Time from which intervals are counted, so that each label stays at its interval while the user pans. */
  readonly origin: number;
}

/**
 * Returns the intervals with labels: all of them, or every second, third and so on if there isn't enough room. That
 * happens if the application shows more of the range than the scale is meant for. `starts` contains the starts of the
 * intervals, and the end of the last one.
 */
export function getLabelledIntervals(
  starts: readonly number[],
  scale: TimeScaleName,
  { needed, timePerPixel, origin }: LabelSpace,
): readonly (readonly [start: number, end: number])[] {
  const length = typicalLengths[scale];
  const minStride = Math.ceil((needed * timePerPixel) / length - TOLERANCE);
  if (minStride <= 1) return toIntervals(starts);
  const clock = clocks[scale];
  const roundStride = clock?.strides.find((one) => one >= minStride);
  const stride = roundStride ?? minStride;
  const getNumber = (start: number) =>
    clock && roundStride ? clock.read(start) : Math.round((start - origin) / length);
  const labelled = starts.filter((start) => getNumber(start) % stride === 0);
  return toIntervals([...labelled, (labelled.at(-1) ?? 0) + stride * length]);
}

export const toIntervals = (starts: readonly number[]): readonly (readonly [start: number, end: number])[] =>
  starts.slice(1).map((end, index) => [starts[index] ?? end, end]);

/** Estimates how many intervals of the scale fit into a duration. */
export const countIntervals = (time: number, scale: TimeScaleName): number => time / typicalLengths[scale];
