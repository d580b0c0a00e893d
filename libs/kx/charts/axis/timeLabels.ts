import {
  filterStepStarts,
  findRoundStep,
  type StepOrigin,
  skipRepeatedTimes,
  type TimeUnit,
} from '../../plx/time/timeSteps.ts';
import { keepInside } from './spacing.ts';

/** A text at a point in time, before it's known whether it fits. */
export interface TimeLabel {
  readonly text: string;
  /** Center of the text along the axis. */
  readonly coord: number;
  readonly length: number;
  /** Coordinate of its time. */
  readonly tick: number;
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
  /** Unit of the smaller labels. */
  readonly unit: TimeUnit;
  readonly smaller: readonly TimeLabel[];
  readonly larger: readonly TimeLabel[];
}

interface LabelRules extends StepOrigin {
  /** The unit in which the times differ. */
  readonly unit: TimeUnit;
  readonly span: Span;
  readonly gap: number;
  /** True if distances on the axis aren't proportional to time. */
  readonly skipsGaps: boolean;
  /** Creates labels with the unit for some of the times. */
  readonly writeSmaller: (times: readonly number[], unit: TimeUnit) => readonly TimeLabel[];
  /** Creates labels with the next larger unit where it changes. */
  readonly writeLarger: (unit: TimeUnit) => readonly TimeLabel[];
}

/**
 * Returns labels for as many of the times as there is space for: for all, or for those at the finest round step. Larger
 * steps are labeled with larger units.
 */
export function chooseTimeLabels(times: readonly number[], rules: LabelRules): TimeLevels {
  const { unit, span, gap, skipsGaps, writeSmaller, writeLarger } = rules;
  let candidates = skipRepeatedTimes(times, rules.offset);
  const leastLength = (writeSmaller(candidates.slice(0, 1), unit)[0]?.length ?? 0) / 2 + gap;
  /** Saves writing and measuring thousands of labels. */
  const isTooDense = (count: number) => (count - 1) * leastLength > span.to - span.from;
  const tryTimes = (chosen: readonly number[], chosenUnit: TimeUnit): readonly TimeLabel[] | undefined => {
    if (isTooDense(chosen.length)) return undefined;
    const labels = fitInto(writeSmaller(chosen, chosenUnit), span);
    return labels.every((label, index) => isFreeOf(labels[index - 1], label, gap)) ? labels : undefined;
  };
  const all = tryTimes(candidates, unit);
  if (all) return { unit, smaller: all, larger: writeLarger(unit) };
  let fallback: TimeLevels | undefined;
  let levels: TimeLevels | undefined;
  let starts = candidates;
  findRoundStep(unit, (step) => {
    if (step.count === 1) {
      starts = filterStepStarts(candidates, step, rules);
      // The first times of larger units are among those of smaller ones, but months can begin within a week.
      if (step.unit !== 'weeks') candidates = starts;
    } else if (isTooDense(starts.length / step.count / 2)) return false;
    const smaller = tryTimes(step.count === 1 ? starts : filterStepStarts(starts, step, rules), step.unit);
    if (!smaller) return false;
    const larger = writeLarger(step.unit);
    fallback ??= { unit: step.unit, smaller, larger };
    // Otherwise, labels of the larger unit alone tell as much.
    const isWorthTwoLevels = larger.length <= 1 || smaller.length > larger.length;
    if (smaller.length > 1 && isWorthTwoLevels && (!skipsGaps || areEven(smaller)))
      levels = { unit: step.unit, smaller, larger };
    return levels !== undefined;
  });
  return levels ?? fallback ?? { unit, smaller: [], larger: [] };
}

export const isApart = (one: TimeLabel, other: TimeLabel, gap: number) =>
  Math.abs(one.coord - other.coord) >= (one.length + other.length) / 2 + gap;

/** Keeps each label that has space after the previously kept one. */
function thinGreedily<Label extends TimeLabel>(labels: readonly Label[], span: Span, gap: number): readonly Label[] {
  const kept: Label[] = [];
  for (const label of fitInto(labels, span)) {
    const last = kept.at(-1);
    if (!last || isApart(last, label, gap)) kept.push(label);
  }
  return kept;
}

/**
 * Keeps the labels of larger units that have space. Days after a missing month would seem to belong to the previous one,
 * so if the first month hides the next one, it's left out instead. `writeFrom` creates the labels from a tick on.
 */
export function thinLargerUnits(
  labels: readonly TimeLabel[],
  writeFrom: (tick: number) => readonly TimeLabel[],
  span: Span,
  gap: number,
): readonly TimeLabel[] {
  const kept = thinGreedily(labels, span, gap);
  const next = labels[1];
  if (!next || kept.some(({ tick }) => tick === next.tick)) return kept;
  const others = writeFrom(next.tick);
  const keptOthers = thinGreedily(others, span, gap);
  return others.length - keptOthers.length < labels.length - kept.length ? keptOthers : kept;
}

/**
 * Leaves out the days of months that have no space for their labels. `larger` are the labels of all months, and
 * `thinned` the remaining ones. `direction` is negative if time runs to the left.
 */
export function leaveOutUnlabeledUnits(
  smaller: readonly TimeLabel[],
  larger: readonly TimeLabel[],
  thinned: readonly TimeLabel[],
  direction: number,
): readonly TimeLabel[] {
  return smaller.filter((label) => {
    const isBefore = ({ tick }: TimeLabel) => (label.tick - tick) * direction >= 0;
    // Days before the first label can't seem to belong to another month.
    return larger.findLast(isBefore)?.tick === thinned.findLast(isBefore)?.tick || !thinned.some(isBefore);
  });
}

/**
 * Leaves out the last month and its days if its label only has space below days of the previous month. `direction` is
 * negative if time runs to the left.
 */
export function leaveOutCrampedUnit(
  smaller: readonly TimeLabel[],
  larger: readonly TimeLabel[],
  direction: number,
): readonly [smaller: readonly TimeLabel[], larger: readonly TimeLabel[]] {
  const last = larger.at(-1);
  if (!last || larger.length === 1) return [smaller, larger];
  const earlier = smaller.filter(({ tick }) => (last.tick - tick) * direction > 0);
  const isBelowEarlier = earlier.some(({ tick }) => Math.abs(tick - last.coord) <= last.length / 2);
  return isBelowEarlier ? [earlier, larger.slice(0, -1)] : [smaller, larger];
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
