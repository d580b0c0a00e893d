import { tidyFor } from '../axis/rounding.ts';
import type { GaugeOptions, GaugeReferenceLine, GaugeThreshold } from './gaugeOptions.ts';

type Range = Pick<GaugeOptions, 'min' | 'max'>;

export const within = (value: number, from: number, to: number): number => Math.max(from, Math.min(to, value));

const rangeOf = ({ min = 0, max = 100 }: Range) => ({ min, max });

/** Whether there is a value to draw. */
export function hasData({ value }: Pick<GaugeOptions, 'value'>): boolean {
  return typeof value === 'number' && Number.isFinite(value);
}

/** Read-only unless told otherwise; the text "false" tells it, too. */
export const isReadOnly = (readOnly: unknown): boolean =>
  readOnly !== false && readOnly !== 'false' && readOnly !== undefined;

/** Pages read numbers as texts, too. */
const isNumber = (value: unknown): boolean =>
  value !== undefined && value !== null && value !== '' && Number.isFinite(Number(value));

/** Without those that mark no value. */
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

/** Smallest first. One without end reaches farthest. */
export function sortThresholds(given: readonly GaugeThreshold[]): readonly GaugeThreshold[] {
  const thresholds = given.filter(Boolean).map(fitThreshold);
  const endOf = ({ max }: GaugeThreshold) => max ?? Number.POSITIVE_INFINITY;
  // Two without end differ by nothing, not by NaN.
  return thresholds.toSorted((one, other) => (endOf(one) === endOf(other) ? 0 : endOf(one) - endOf(other)));
}

/** In the sorted list. A value that equals the end of a threshold belongs to it, and one beyond all ends to the last. */
export function getValThresholdIdx(
  { thresholds = [], value: own }: Pick<GaugeOptions, 'thresholds' | 'value'>,
  value = own ?? undefined,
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

/** The parts of the range that the thresholds cover. */
export function getBands(options: Pick<GaugeOptions, 'min' | 'max' | 'thresholds'>): readonly Band[] {
  const { min, max } = rangeOf(options);
  const thresholds = options.thresholds ?? [];
  let from = min;
  return thresholds.map((threshold, index) => {
    const end = index === thresholds.length - 1 ? max : within(threshold.max ?? max, from, max);
    const band = { threshold, from, to: end };
    from = end;
    return band;
  });
}

/** How much of the range lies between `from` and the value, which counts only as far as `to`. */
export function getFillPercentage(options: Range, from: number, to: number, value: number): number {
  const { min, max } = rangeOf(options);
  return max > min ? (within(value, from, to) - from) / (max - min) : 0;
}

/** The value to keep for one that the user points at: the nearest step from the start of the range. */
export function adjustForStep(options: Pick<GaugeOptions, 'min' | 'max' | 'step'>, value: number): number {
  const { min, max } = rangeOf(options);
  const { step } = options;
  const bounded = within(value, min, max);
  if (!step || step <= 0) return bounded;
  const steps = Math.min(Math.round((bounded - min) / step), Math.floor((max - min) / step + 1e-9));
  return tidyFor(min + steps * step, step);
}
