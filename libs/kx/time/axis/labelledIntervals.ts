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

interface Clock {
  /** Each of them divides the next longer scale evenly. */
  readonly strides: readonly number[];
  readonly read: (date: Date) => number;
}

const stridesOfSixty = [2, 5, 10, 15, 30, 60];

/** Scales whose labels prefer round times: every fifth minute instead of every fourth. */
const clocks: Readonly<Partial<Record<TimeScaleName, Clock>>> = {
  seconds: { strides: stridesOfSixty, read: (date) => date.getSeconds() },
  minutes: { strides: stridesOfSixty, read: (date) => date.getMinutes() },
  hours: { strides: [2, 3, 6, 12, 24], read: (date) => date.getHours() },
  months: { strides: [2, 3, 6, 12], read: (date) => date.getMonth() },
  quarters: { strides: [2, 4], read: (date) => date.getMonth() / 3 },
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
    clock && roundStride ? clock.read(new Date(start)) : Math.round((start - origin) / length);
  const labelled = starts.filter((start) => getNumber(start) % stride === 0);
  return toIntervals([...labelled, (labelled.at(-1) ?? 0) + stride * length]);
}

export const toIntervals = (starts: readonly number[]): readonly (readonly [start: number, end: number])[] =>
  starts.slice(1).map((end, index) => [starts[index] ?? end, end]);

/** Estimates how many intervals of the scale fit into a duration. */
export const countIntervals = (time: number, scale: TimeScaleName): number => time / typicalLengths[scale];
