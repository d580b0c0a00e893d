import { filterStepStarts, findRoundStep, getTypicalLength } from '../../plx/time/timeSteps.ts';
import { getScaleName, isValidScaleName, type TimeScale } from '../scales.ts';
import type { TimeAxis } from './timeAxis.ts';

type Interval = readonly [start: number, end: number];

/** Labels and ticks of a time axis. */
export interface Divisions {
  /** Scale of the labels. Coarser than that of the axis if its own labels would be too dense. */
  readonly scale: TimeScale;
  readonly labelled: readonly Interval[];
  /** Includes the end of the last interval. */
  readonly ticks: readonly number[];
}

interface Range {
  readonly from: number;
  readonly to: number;
}

/** Keeps rounding errors from hiding the labels of intervals that are exactly as long as measured. */
const TOLERANCE = 0.005;

/** Maximum number of intervals of a custom scale. A scale with more is far too fine to read, and isn't drawn. */
const MAX_INTERVALS = 10_000;

const toIntervals = (starts: readonly number[]): readonly Interval[] =>
  starts.slice(1).map((end, index) => [starts[index] ?? end, end]);

const getStarts = (axis: TimeAxis, scale: TimeScale, { from, to }: Range): readonly number[] =>
  axis.getViewportDates(scale, from, to).map((date) => date.getTime());

/**
 * Returns the divisions for a scale that the application defines. If the intervals have no room for labels, only every
 * second or third interval, and so on, has one.
 */
function getCustomDivisions(axis: TimeAxis, scale: TimeScale, range: Range, timeNeeded: number): Divisions {
  const [start, name] = [axis.getStartTime(), getScaleName(scale)];
  const isTooFine =
    isValidScaleName(name) && range.to - start > MAX_INTERVALS * getTypicalLength({ unit: name, count: 1 });
  const ticks = isTooFine ? [] : getStarts(axis, scale, range);
  const labelled = toIntervals(ticks);
  const longest = Math.max(...labelled.map(([from, to]) => to - from));
  const stride = Math.ceil(timeNeeded / longest - TOLERANCE);
  if (labelled.length === 0 || stride <= 1) return { scale, labelled, ticks };
  // Counts from the start of the axis, so that each label stays at its interval while the user pans.
  const kept = getStarts(axis, scale, { from: start, to: range.to }).filter((_, index) => index % stride === 0);
  const visible = kept.filter((_, index) => (kept[index + 1] ?? Number.POSITIVE_INFINITY) > range.from);
  return { scale, labelled: toIntervals([...visible, (visible.at(-1) ?? 0) + stride * longest]), ticks: visible };
}

/**
 * Returns the labels and ticks in a range, for this length of the content. If there isn't enough room for all labels,
 * only round times have labels and ticks.
 */
export function getDivisions(
  axis: TimeAxis,
  range: Range,
  contentLength: number,
  getNeeded = (scale: TimeScale) => axis.getLabelLength(scale),
): Divisions {
  const [scale, start] = [axis.getScale() ?? 'days', axis.getStartTime()];
  const timePerPixel = (axis.getEndTime() - start) / contentLength;
  if (!isValidScaleName(scale)) return getCustomDivisions(axis, scale, range, getNeeded(scale) * timePerPixel);
  let leastCount = 0;
  const step = findRoundStep(scale, (tried) => {
    // Measures the labels only at the first step of each unit.
    if (tried.count === 1) leastCount = (getNeeded(tried.unit) * timePerPixel) / getTypicalLength(tried) - TOLERANCE;
    return tried.count >= leastCount;
  });
  const starts = getStarts(axis, step.unit, range);
  const [first = range.from, end = range.to] = [starts[0], starts.at(-1)];
  const origin = axis.adjustDate(start, step.unit).getTime();
  const round = filterStepStarts(starts, step, { origin, previous: first - 1 });
  if (step.count === 1)
    return { scale: step.unit, labelled: toIntervals([...round.filter((time) => time < end), end]), ticks: round };
  // If no round time is visible, uses any other one.
  const ticks = round.length > 0 ? round : starts.slice(1, 2);
  return { scale: step.unit, labelled: toIntervals([...ticks, (ticks.at(-1) ?? 0) + getTypicalLength(step)]), ticks };
}
