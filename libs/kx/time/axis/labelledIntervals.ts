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
  /** Each of them goes into the next longer scale. */
  readonly strides: readonly number[];
  readonly read: (date: Date) => number;
}

const sixty = [2, 5, 10, 15, 30, 60];

/** Of these scales, labels stand at round times: at every fifth minute rather than at every fourth. */
const clocks: Readonly<Partial<Record<TimeScaleName, Clock>>> = {
  seconds: { strides: sixty, read: (date) => date.getSeconds() },
  minutes: { strides: sixty, read: (date) => date.getMinutes() },
  hours: { strides: [2, 3, 6, 12, 24], read: (date) => date.getHours() },
  months: { strides: [2, 3, 6, 12], read: (date) => date.getMonth() },
  quarters: { strides: [2, 4], read: (date) => date.getMonth() / 3 },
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
  const least = Math.ceil((needed * timePerPixel) / length - TOLERANCE);
  if (least <= 1) return toIntervals(starts);
  const clock = clocks[scale];
  const round = clock?.strides.find((one) => one >= least);
  const stride = round ?? least;
  const getNumber = (start: number) =>
    clock && round ? clock.read(new Date(start)) : Math.round((start - origin) / length);
  const labelled = starts.filter((start) => getNumber(start) % stride === 0);
  return toIntervals([...labelled, (labelled.at(-1) ?? 0) + stride * length]);
}

export const toIntervals = (starts: readonly number[]): readonly (readonly [start: number, end: number])[] =>
  starts.slice(1).map((end, index) => [starts[index] ?? end, end]);

/** How many intervals of the scale the time holds. */
export const countIntervals = (time: number, scale: TimeScaleName): number => time / typicalLengths[scale];
