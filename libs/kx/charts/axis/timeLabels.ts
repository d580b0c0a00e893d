import { type ClockOffset, toLocalTime } from '../../plx/time/localTime.ts';
import {
  filterStepStarts,
  findRoundStep,
  getUnitNumber,
  type StepOrigin,
  skipRepeatedTimes,
  type TimeUnit,
} from '../../plx/time/timeSteps.ts';
import { keepInside } from './spacing.ts';

/** A text at a point in time, before it's known whether it fits. */
export interface TimeLabel {
  readonly text: string;
  readonly time: number;
  /** Coordinate of the time. */
  readonly tick: number;
  /** Center of the text along the axis. */
  readonly coord: number;
  readonly length: number;
}

interface Span {
  readonly from: number;
  readonly to: number;
}

/** Moves labels back if they extend beyond the ends, and removes those that are longer than the axis. */
function fitInto<Label extends TimeLabel>(labels: readonly Label[], { from, to }: Span): readonly Label[] {
  return labels
    .filter(({ length }) => length <= to - from)
    .map((label) => ({ ...label, coord: keepInside(label.coord, label.length, from, to) }));
}

/** Maximum ratio between the distances of labels that look evenly spaced. */
const MAX_DIFFERENCE = 1.5;

function areEven(labels: readonly TimeLabel[]): boolean {
  const distances = labels.slice(1).map(({ tick }, index) => Math.abs(tick - (labels[index]?.tick ?? tick)));
  return Math.max(...distances) <= MAX_DIFFERENCE * Math.min(...distances);
}

/** Labels of both levels. */
export interface TimeLevels {
  readonly smaller: readonly TimeLabel[];
  readonly larger: readonly TimeLabel[];
}

interface LabelRules extends StepOrigin {
  /** The unit in which the times differ. */
  readonly unit: TimeUnit;
  readonly span: Span;
  readonly gap: number;
  readonly isHorizontal: boolean;
  /** True if distances on the axis aren't proportional to time. */
  readonly skipsGaps: boolean;
  /**
   * Creates the label of a time for one of the levels. Undefined if it would repeat the label of the previous time.
   */
  readonly write: (
    level: keyof TimeLevels,
    unit: TimeUnit,
    time: number,
    previous: number | undefined,
  ) => TimeLabel | undefined;
}

/**
 * Returns labels for all times if there is space for them, and otherwise for those at the finest round step that fits.
 * Larger steps are labeled with larger units. Days are only labeled if there is also space for their months.
 */
export function chooseTimeLabels(times: readonly number[], rules: LabelRules): TimeLevels {
  const { unit, span, gap, skipsGaps, write } = rules;
  const [first, last] = [times[0], times.at(-1)];
  if (first === undefined || last === undefined) return { smaller: [], larger: [] };
  let candidates = skipRepeatedTimes(times, rules.offset);
  const leastLength = (write('smaller', unit, first, undefined)?.length ?? 0) / 2 + gap;
  /** Saves writing and measuring thousands of labels. */
  const isTooDense = (count: number) => (count - 1) * leastLength > span.to - span.from;
  const tryTimes = (chosen: readonly number[], chosenUnit: TimeUnit): TriedLevels | undefined => {
    if (isTooDense(chosen.length)) return undefined;
    const smaller = fitInto(
      chosen.flatMap((time, index) => write('smaller', chosenUnit, time, chosen[index - 1]) ?? []),
      span,
    );
    const areApart = smaller.every((label, index) => isFreeOf(smaller[index - 1], label, gap));
    return areApart && smaller.length > 0 ? addLargerUnits(smaller, times, chosenUnit, rules) : undefined;
  };
  const all = tryTimes(candidates, unit);
  if (all?.isComplete) return all;
  let best: TriedLevels | undefined;
  let uneven: TriedLevels | undefined;
  let fallback = all;
  /** The levels with the most labels, even if some months have none. */
  let finest = all;
  let starts = candidates;
  findRoundStep(unit, (step) => {
    if (step.count === 1) {
      starts = filterStepStarts(candidates, step, rules);
      // Larger units start where smaller ones do, so other times can be dropped. But months can start within a week.
      if (step.unit !== 'weeks') candidates = starts;
    } else if (isTooDense(starts.length / step.count / 2)) return false;
    const levels = tryTimes(step.count === 1 ? starts : filterStepStarts(starts, step, rules), step.unit);
    if (!levels) return false;
    finest ??= levels;
    const { smaller, isComplete, isWorthTwoLevels } = levels;
    const isUsable = isComplete && smaller.length > 1;
    if (!fallback || (isUsable && !fallback.isComplete)) fallback = levels;
    if (!isUsable || !isWorthTwoLevels) return false;
    if (!skipsGaps || areEven(smaller)) best = levels;
    else uneven ??= levels;
    return best !== undefined;
  });
  // Evenly spaced labels look better, unless uneven ones would be at least twice as many.
  const isSparse = uneven !== undefined && uneven.smaller.length >= 2 * (best?.smaller.length ?? 0);
  const chosen = (isSparse ? uneven : best) ?? fallback;
  // Between two gaps, a month can have too few days to fit its label. The days of other months are still worth showing.
  if (skipsGaps && finest && finest.smaller.length >= 3 * (chosen?.smaller.length ?? 0)) return finest;
  return chosen ?? tryTimes([first, last], unit) ?? tryTimes([first], unit) ?? { smaller: [], larger: [] };
}

export const isApart = (one: TimeLabel, other: TimeLabel, gap: number) =>
  Math.abs(one.coord - other.coord) >= (one.length + other.length) / 2 + gap;

/** Minimum share of the days that must keep their labels. Otherwise, larger steps are tried. */
const LEAST_SHARE = 0.75;

interface TriedLevels extends TimeLevels {
  /** Whether all months are labeled. The first and the last one can have too few days for a label. */
  readonly isComplete: boolean;
  /** False if the labels of the months alone would say as much. */
  readonly isWorthTwoLevels: boolean;
}

/**
 * Returns the number of the next larger unit at a time: the month of a day, the year of a month, or the day of an hour.
 */
function getLargerUnitNumber(time: number, unit: TimeUnit, offset: ClockOffset | undefined): number {
  const localTime = toLocalTime(time, offset);
  if (unit === 'months' || unit === 'quarters') return getUnitNumber(localTime, 'years');
  return getUnitNumber(localTime, unit === 'days' || unit === 'weeks' ? 'months' : 'days');
}

/**
 * Labels the months of the days. Days whose month has no space for its label are left out, except those that can only
 * belong to the month before the first label.
 */
function addLargerUnits(
  smaller: readonly TimeLabel[],
  times: readonly number[],
  unit: TimeUnit,
  { span, gap, isHorizontal, offset, write }: LabelRules,
): TriedLevels {
  const starts = times.filter((time, index) => write('larger', unit, time, times[index - 1]));
  const findStart = ({ time }: TimeLabel) => starts.findLast((start) => start <= time);
  // An application's converter can return no text for the first months.
  const months = [...new Set(smaller.flatMap((day) => findStart(day) ?? []))];
  /** Whether the day's label is above the month's label, so that the day seems to belong to this month. */
  const isAbove = (day: TimeLabel, month: TimeLabel) =>
    isHorizontal && Math.abs(day.coord - month.coord) < month.length / 2 + day.length / 4;
  const placeAfter = (previous: TimeLabel | undefined, month: number): TimeLabel | undefined => {
    // Includes the year if no earlier label shows it.
    const label = write('larger', unit, month, previous?.time);
    const [fitting] = fitInto(label ? [label] : [], span);
    if (!fitting || (previous && !isApart(previous, fitting, gap))) return undefined;
    // At the end of the axis, a month's label can fit only below days of the previous month.
    const isBelowEarlier = smaller.some((day) => day.time < month && isAbove(day, fitting));
    return fitting.coord === label?.coord || !isBelowEarlier ? fitting : undefined;
  };
  const countDays = (month: number | undefined) => smaller.filter((day) => findStart(day) === month).length;
  const place = (placedMonths: readonly number[]): readonly TimeLabel[] => {
    const placed: TimeLabel[] = [];
    for (const month of placedMonths) {
      const label = placeAfter(placed.at(-1), month);
      if (label) placed.push(label);
      else if (placed.length > 1 && countDays(month) > countDays(placed.at(-1)?.time)) {
        // Leaves out the previous month instead, because fewer days are in it.
        const replacement = placeAfter(placed.at(-2), month);
        if (replacement) placed.splice(-1, 1, replacement);
      }
    }
    return placed;
  };
  let larger = place(months);
  // If the first month's label leaves no space for the second one, leaves out the first instead.
  if (larger[1]?.time !== months[1]) {
    const others = place(months.slice(1));
    if (others.length >= larger.length) larger = others;
  }
  const labeled = new Set<number | undefined>([undefined, ...larger.map(({ time }) => time)]);
  const [firstMonth] = larger;
  const isJustBeforeLabels = (day: TimeLabel) => {
    if (!firstMonth) return true;
    const [number, firstNumber] = [day, firstMonth].map(({ time }) => getLargerUnitNumber(time, unit, offset));
    return day.time < firstMonth.time && Number(firstNumber) - Number(number) <= 1 && !isAbove(day, firstMonth);
  };
  const kept = smaller.filter((day) => labeled.has(findStart(day)) || isJustBeforeLabels(day));
  return {
    smaller: kept,
    larger,
    isComplete: months.slice(1, -1).every((month) => labeled.has(month)) && kept.length >= LEAST_SHARE * smaller.length,
    isWorthTwoLevels: starts.length <= 1 || smaller.length > starts.length,
  };
}

/**
 * Merges both levels into one column for a vertical axis. A larger unit is placed above the smaller one of the same
 * time, or replaces smaller ones if there is no space for both.
 */
export function joinLevels<Label extends TimeLabel>(
  first: readonly Label[],
  second: readonly Label[],
  gap: number,
): readonly Label[] {
  const secondByTick = new Map(second.map((label) => [label.tick, label]));
  const stacked = first.flatMap((label) => {
    const above = secondByTick.get(label.tick);
    if (!above) return label;
    return [
      { ...above, coord: above.tick - above.length / 2 },
      { ...label, coord: label.tick + label.length / 2 },
    ];
  });
  const withoutFirst = second.filter(({ tick }) => !first.some((label) => label.tick === tick));
  const joined = [...stacked, ...withoutFirst].toSorted((one, other) => one.coord - other.coord);
  if (joined.every((label, index) => isFreeOf(joined[index - 1], label, gap))) return joined;
  const remainingFirst = first.filter((label) => second.every((other) => isApart(label, other, gap)));
  return [...remainingFirst, ...second].toSorted((one, other) => one.coord - other.coord);
}

/** The two labels of the same time may touch. */
const isFreeOf = (previous: TimeLabel | undefined, label: TimeLabel, gap: number) =>
  !previous || previous.tick === label.tick || isApart(previous, label, gap);
