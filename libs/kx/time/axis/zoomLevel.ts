import type { TimeScale } from '../scales.ts';

/** Provides the intervals of a scale. */
export interface IntervalSource {
  adjustDate(time: number, scale: TimeScale): Date;
  getNextDate(time: number, scale: TimeScale): Date;
}

export interface Interval {
  readonly start: number;
  readonly end: number;
}

export interface LabelSizes {
  /** Includes padding. */
  readonly getWidth: (start: number) => number;
  readonly height: number;
  readonly minWidth: number;
}

export interface ZoomLevel {
  /** Length of the whole range at which the labels of the scale fit. */
  readonly length: number;
  /** Number of intervals in the range, estimated from the sample. */
  readonly count: number;
  /** Width of the widest label. */
  readonly width: number;
}

const [SECTIONS, INTERVALS] = [4, 10];

/** Returns some intervals from all over the range. Measuring all 31 million seconds of a year would take too long. */
export function sampleIntervals(
  source: IntervalSource,
  scale: TimeScale,
  { start, end }: Interval,
): readonly Interval[] {
  const endsByStart = new Map<number, number>();
  const addInterval = (at: number) => {
    const next = source.getNextDate(at, scale).getTime();
    if (next > at) endsByStart.set(at, next);
    return next;
  };
  const length = Math.floor((end - start) / SECTIONS);
  for (let section = 0; section < SECTIONS; section++) {
    const from = start + section * length;
    const to = section === SECTIONS - 1 ? end : from + length;
    let at = source.adjustDate(from, scale).getTime();
    for (let count = 0; count < INTERVALS && at < to; count++) {
      const next = addInterval(at);
      if (!(next > at)) break;
      at = next;
    }
    addInterval(source.adjustDate(to - 1, scale).getTime());
  }
  return [...endsByStart].map(([from, to]) => ({ start: from, end: to }));
}

/**
 * Measures the length at which the labels of a scale fit: next to each other, or below each other on a vertical axis.
 */
export function measureZoomLevel(
  range: Interval,
  sample: readonly Interval[],
  { getWidth, height, minWidth }: LabelSizes,
  isVertical: boolean,
): ZoomLevel {
  let [width, timePerPixel, total] = [minWidth, Number.POSITIVE_INFINITY, 0];
  for (const { start, end } of sample) {
    width = Math.max(width, getWidth(start));
    timePerPixel = Math.min(timePerPixel, (end - start) / (isVertical ? height : width));
    total += end - start;
  }
  const span = range.end - range.start;
  return { length: span / timePerPixel, count: total > 0 ? (span * sample.length) / total : 1, width };
}

/** Maximum number of intervals per label. With more, the next coarser scale would show just as much. */
const MAX_INTERVALS_PER_LABEL = 30;

/**
 * A year of minutes is longer than content can be. To let users reach such a scale anyway, it appears at half of the
 * maximum length, and only some of its intervals have labels.
 */
export const getReachableLength = (length: number, maxLength: number): number =>
  length > maxLength && length <= maxLength * MAX_INTERVALS_PER_LABEL ? maxLength / 2 : length;
