import { keepInside, skipUntilFree } from './spacing.ts';
import { type Granularity, getUnitNumber, roundDistances } from './timeSteps.ts';

/** A text at a point in time, before it's known whether it fits. */
export interface TimeLabel {
  readonly text: string;
  readonly time: number;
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

interface Unit {
  readonly name: Granularity;
  /** Days and months are counted from this time. */
  readonly origin: number;
}

/** Maximum ratio between the distances of labels that look evenly spaced. Months differ, and so do days without weekends. */
const MAX_DIFFERENCE = 1.5;

function areEven(labels: readonly TimeLabel[]): boolean {
  const distances = labels.slice(1).map(({ tick }, index) => Math.abs(tick - (labels[index]?.tick ?? tick)));
  return Math.max(...distances) <= MAX_DIFFERENCE * Math.min(...distances);
}

/**
 * Keeps evenly spaced labels. Their distance is round if possible, such as six hours instead of five. So are the years
 * and times of day: 6 AM instead of 7 AM.
 */
export function thinEvenly<Label extends TimeLabel>(
  labels: readonly Label[],
  span: Span,
  gap: number,
  { name: unit, origin }: Unit,
): readonly Label[] {
  const fitting = fitInto(labels, span);
  const skip = skipUntilFree(fitting, gap, (label) => label);
  const evenly = fitting.filter((_, index) => index % (skip + 1) === 0);
  if (skip === 0 || evenly.length < 2) return evenly;
  const numbers = fitting.map(({ time }) => getUnitNumber(time, unit));
  // When the clocks change, an hour is missing or comes twice.
  const interval = Math.round(((numbers.at(-1) ?? 0) - (numbers[0] ?? 0)) / (fitting.length - 1));
  const isCountedFromOrigin = unit === 'day' || unit === 'month';
  for (const distance of roundDistances[unit]) {
    if (distance < (skip + 1) * interval || distance % interval !== 0) continue;
    const hasRoundNumbers = !isCountedFromOrigin && numbers.some((number) => number % distance === 0);
    const start = hasRoundNumbers ? 0 : getUnitNumber(origin, unit);
    const round = fitting.filter((_, index) => ((numbers[index] ?? 0) - start) % distance === 0);
    const isFree = round.every((label, index) => isFreeOf(round[index - 1], label, gap));
    if (isFree) return round.length > 1 && areEven(round) ? round : evenly;
  }
  return evenly;
}

export const isApart = (one: TimeLabel, other: TimeLabel, gap: number) =>
  Math.abs(one.coord - other.coord) >= (one.length + other.length) / 2 + gap;

/** Keeps each label that has space after the previously kept one. */
export function thinGreedily<Label extends TimeLabel>(
  labels: readonly Label[],
  span: Span,
  gap: number,
): readonly Label[] {
  const kept: Label[] = [];
  for (const label of fitInto(labels, span)) {
    const last = kept.at(-1);
    if (!last || isApart(last, label, gap)) kept.push(label);
  }
  return kept;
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
