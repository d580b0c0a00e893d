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

/** Round numbers of intervals between two labels. Larger ones are steps of the next coarser scale. */
const roundStrides: Readonly<Record<TimeScaleName, readonly number[]>> = {
  seconds: [1, 2, 5, 10, 15, 30],
  minutes: [1, 2, 5, 10, 15, 30],
  hours: [1, 2, 3, 6, 12],
  days: [1, 2, 3],
  weeks: [1, 2, 4],
  months: [1, 2, 3, 6],
  quarters: [1, 2],
  years: [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000],
};

const coarserScales: Readonly<Partial<Record<TimeScaleName, TimeScaleName>>> = {
  seconds: 'minutes',
  minutes: 'hours',
  hours: 'days',
  days: 'weeks',
  weeks: 'months',
  months: 'years',
  quarters: 'years',
};

const [DAILY, YEARLY] = [DAY, 366 * DAY];

/** Time after which labels repeat. Times of day don't include the date, and dates don't include the year. */
const textPeriods: Readonly<Record<TimeScaleName, number>> = {
  seconds: DAILY,
  minutes: DAILY,
  hours: DAILY,
  days: YEARLY,
  weeks: YEARLY,
  months: YEARLY,
  quarters: YEARLY,
  years: Number.POSITIVE_INFINITY,
};

/** Number of an interval. Labelled intervals have a multiple of the stride. */
const numberReaders: Readonly<Partial<Record<TimeScaleName, (start: Date) => number>>> = {
  seconds: (start) => start.getSeconds(),
  minutes: (start) => start.getMinutes(),
  hours: (start) => start.getHours(),
  months: (start) => start.getMonth(),
  quarters: (start) => start.getMonth() / 3,
  years: (start) => start.getFullYear(),
};

/** Keeps rounding errors from hiding the labels of intervals that are exactly as long as measured. */
export const TOLERANCE = 0.005;

/** Distance between two labels. */
export interface LabelStep {
  /** The scale of the axis, or a coarser one if the application shows far more of the range than the scale suits. */
  readonly scale: TimeScaleName;
  readonly stride: number;
}

interface LabelSpace {
  /** Returns the length of a label in pixels. */
  readonly getNeeded: (scale: TimeScaleName) => number;
  readonly timePerPixel: number;
  /** Visible time, in which no two labels may have the same text. 0 if a major axis tells them apart. */
  readonly distinctTime: number;
}

/** Returns the smallest round step at which the labels fit. */
export function chooseLabelStep(scale: TimeScaleName, space: LabelSpace): LabelStep {
  const getMinStride = (name: TimeScaleName) =>
    Math.ceil((space.getNeeded(name) * space.timePerPixel) / typicalLengths[name] - TOLERANCE);
  if (getMinStride(scale) <= 1) return { scale, stride: 1 };
  for (let name = scale; ; ) {
    const minStride = getMinStride(name);
    const stride = roundStrides[name].find((one) => one >= minStride);
    const coarserScale = coarserScales[name];
    if (!coarserScale) return { scale: name, stride: stride ?? minStride };
    if (stride !== undefined && space.distinctTime - stride * typicalLengths[name] < textPeriods[name])
      return { scale: name, stride };
    name = coarserScale;
  }
}

/**
 * Returns the starts that have a label. Days and weeks are counted from `origin`, so that each label stays at its
 * interval while the user pans.
 */
export function filterLabelled(
  starts: readonly number[],
  { scale, stride }: LabelStep,
  origin: number,
): readonly number[] {
  if (stride === 1) return starts;
  const readNumber =
    numberReaders[scale] ?? ((start: Date) => Math.round((start.getTime() - origin) / typicalLengths[scale]));
  return starts.filter((start) => readNumber(new Date(start)) % stride === 0);
}

/** Returns the usual length of a step in milliseconds. */
export const getTypicalLength = ({ scale, stride }: LabelStep): number => stride * typicalLengths[scale];

/** Estimates how many intervals of the scale fit into a duration. */
export const countIntervals = (time: number, scale: TimeScaleName): number => time / typicalLengths[scale];
