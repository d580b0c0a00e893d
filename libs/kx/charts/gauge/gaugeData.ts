import { removeStepError } from '../axis/rounding.ts';
import type { GaugeOptions, GaugeReferenceLine, GaugeThreshold } from './gaugeOptions.ts';

type Range = Pick<GaugeOptions, 'min' | 'max'>;

export const clamp = (value: number, from: number, to: number): number => Math.max(from, Math.min(to, value));

const rangeOf = ({ min = 0, max = 100 }: Range) => ({ min, max });

export function hasData({ value }: Pick<GaugeOptions, 'value'>): boolean {
  return typeof value === 'number' && Number.isFinite(value);
}

/** Every value means read-only except `false`, the text "false" and undefined. */
export const isReadOnly = (readOnly: unknown): boolean =>
  readOnly !== false && readOnly !== 'false' && readOnly !== undefined;

/** Accepts numbers as text too, because applications may set them that way. */
const isNumber = (value: unknown): boolean =>
  value !== undefined && value !== null && value !== '' && Number.isFinite(Number(value));

/** Returns only reference lines with a valid value. */
export const fitReferenceLines = (lines: readonly GaugeReferenceLine[]): readonly GaugeReferenceLine[] =>
  lines
    .filter((line) => isNumber(line?.value))
    .map((line) => ({
      ...line,
      value: Number(line.value),
      lineWidth: isNumber(line.lineWidth) ? Number(line.lineWidth) : null,
    }));

const fitThreshold = ({ max, color, borderColor, shortDesc }: GaugeThreshold): GaugeThreshold => ({
  ...(isNumber(max) && { max: Number(max) }),
  ...(typeof color === 'string' && { color }),
  ...(typeof borderColor === 'string' && { borderColor }),
  ...(shortDesc && { shortDesc: String(shortDesc) }),
});

/** Sorts thresholds by their maximum. One without a maximum comes last. */
export function sortThresholds(given: readonly GaugeThreshold[]): readonly GaugeThreshold[] {
  const thresholds = given.filter(Boolean).map(fitThreshold);
  const endOf = ({ max }: GaugeThreshold) => max ?? Number.POSITIVE_INFINITY;
  // Infinity minus infinity would be NaN.
  return thresholds.toSorted((one, other) => (endOf(one) === endOf(other) ? 0 : endOf(one) - endOf(other)));
}

/**
 * Returns the index of the value's threshold in the sorted list. A value that equals the maximum of a threshold belongs
 * to it, and a value beyond all of them belongs to the last one.
 */
export function getValThresholdIdx(
  { thresholds = [], value: currentValue }: Pick<GaugeOptions, 'thresholds' | 'value'>,
  value = currentValue ?? undefined,
): number | undefined {
  if (value === undefined || thresholds.length === 0) return undefined;
  const index = thresholds.findIndex(({ max }) => value <= (max ?? Number.POSITIVE_INFINITY));
  return index < 0 ? thresholds.length - 1 : index;
}

export function getThreshold(
  { thresholds = [] }: Pick<GaugeOptions, 'thresholds'>,
  index: number | undefined,
): GaugeThreshold | undefined {
  return index === undefined ? undefined : thresholds[index];
}

export interface Band {
  readonly threshold: GaugeThreshold;
  readonly from: number;
  readonly to: number;
}

/** Returns the part of the range that each threshold covers. */
export function getBands(options: Pick<GaugeOptions, 'min' | 'max' | 'thresholds'>): readonly Band[] {
  const { min, max } = rangeOf(options);
  const thresholds = options.thresholds ?? [];
  let from = min;
  return thresholds.map((threshold, index) => {
    const end = index === thresholds.length - 1 ? max : clamp(threshold.max ?? max, from, max);
    const band = { threshold, from, to: end };
    from = end;
    return band;
  });
}

/**
 * Returns the distance from `from` to the value as a share of the whole range, from 0 to 1. Values beyond `to` count as
 * `to`.
 */
export function getFillPercentage(options: Range, from: number, to: number, value: number): number {
  const { min, max } = rangeOf(options);
  return max > min ? (clamp(value, from, to) - from) / (max - min) : 0;
}

/** Rounds a value that the user points at to the nearest step, counted from the start of the range. */
export function adjustForStep(options: Pick<GaugeOptions, 'min' | 'max' | 'step'>, value: number): number {
  const { min, max } = rangeOf(options);
  const { step } = options;
  const bounded = clamp(value, min, max);
  if (!step || step <= 0) return bounded;
  const steps = Math.min(Math.round((bounded - min) / step), Math.floor((max - min) / step + 1e-9));
  return removeStepError(min + steps * step, step);
}
