/** Value of a series in a funnel or a pyramid. */
export interface SliceValue {
  readonly series: number;
  readonly value: number | undefined;
  /** Target of the value. The slice is then sized by the target, and filled up to the value. */
  readonly target?: number | undefined;
}

/** Position and size of a slice, as fractions of the whole. */
export interface SliceShare {
  readonly series: number;
  readonly startPercent: number;
  readonly valuePercent: number;
  readonly fillPercent?: number;
}

/** Minimum share of the whole. Thinner slices would be invisible. */
const _SLICE_VALUE_THRESHOLD = 0.0001;
const MAX_SHARE_FOR_GAPS = 0.25;
/** Minimum gap between slices if there is room, in pixels. */
const CLEAR_GAP = 2;

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + Math.max(0, number), 0);

/**
 * Returns the shares from the last series to the first, so that the first one is at the start of the funnel and drawn
 * on top.
 */
export function getFunnelShares(values: readonly SliceValue[]): SliceShare[] {
  const sizeOf = ({ value = 0, target }: SliceValue) => target ?? value;
  const total = sum(values.map(sizeOf));
  const shares: SliceShare[] = [];
  let usedShare = 0;
  for (const slice of [...values].reverse()) {
    const size = sizeOf(slice);
    if (size <= 0 || size < _SLICE_VALUE_THRESHOLD * total) continue;
    const valuePercent = size / total;
    usedShare += valuePercent;
    const fill = slice.target === undefined ? {} : { fillPercent: Math.max(0, slice.value ?? 0) / slice.target };
    shares.push({ series: slice.series, startPercent: Math.max(0, 1 - usedShare), valuePercent, ...fill });
  }
  return shares;
}

/** Returns the shares from the first series, which is the base, to the last. */
export function getPyramidShares(values: readonly SliceValue[]): SliceShare[] {
  const drawn = values.flatMap(({ series, value = 0 }) => (value > 0 ? [{ series, value }] : []));
  const total = sum(drawn.map(({ value }) => value));
  let startPercent = 0;
  return drawn.map(({ series, value }) => {
    const share = { series, startPercent, valuePercent: value / total };
    startPercent += share.valuePercent;
    return share;
  });
}

/**
 * `gaps` is the share of the available gap size that is used, from 0 to 1. `ratio` is the maximum share of the length
 * for a single gap.
 */
export function getSliceGap(gaps: number, length: number, seriesCount: number, ratio: number): number {
  if (gaps <= 0) return 0;
  const maxGap = (MAX_SHARE_FOR_GAPS * length) / Math.max(0, seriesCount - 1);
  return Math.min(gaps * maxGap, Math.max(gaps * ratio * length, CLEAR_GAP));
}
