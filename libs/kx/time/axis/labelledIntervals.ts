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

/** Intervals that are only as long as measured shall not lose their labels to a rounding. */
const TOLERANCE = 0.005;

interface Room {
  /** How many pixels a label needs. */
  readonly needed: number;
  readonly timePerPixel: number;
  /** From where on they are counted, so that panning leaves each label at its interval. */
  readonly origin: number;
}

/**
 * Where labels stand: at each interval, or at every second, third and so on where not all of them have room. That happens when the
 * application shows more of the range than the scale is meant for. From the starts of the intervals, and the end of the last one.
 */
export function getLabelledIntervals(
  starts: readonly number[],
  scale: TimeScaleName,
  { needed, timePerPixel, origin }: Room,
): readonly (readonly [start: number, end: number])[] {
  const length = typicalLengths[scale];
  const stride = Math.ceil((needed * timePerPixel) / length - TOLERANCE);
  if (stride <= 1) return toIntervals(starts);
  const labelled = starts.filter((start) => Math.round((start - origin) / length) % stride === 0);
  return toIntervals([...labelled, (labelled.at(-1) ?? 0) + stride * length]);
}

export const toIntervals = (starts: readonly number[]): readonly (readonly [start: number, end: number])[] =>
  starts.slice(1).map((end, index) => [starts[index] ?? end, end]);

/** How many intervals of the scale the time holds. */
export const countIntervals = (time: number, scale: TimeScaleName): number => time / typicalLengths[scale];
