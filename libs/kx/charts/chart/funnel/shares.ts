/** What a series brings into a funnel or a pyramid. */
export interface SliceValue {
  readonly series: number;
  readonly value: number | undefined;
  /** What the value was to reach. The slice is then as large as that, and filled as far as the value got. */
  readonly target?: number | undefined;
}

/** Fractions of the whole. */
export interface SliceShare {
  readonly series: number;
  readonly startPercent: number;
  readonly valuePercent: number;
  readonly fillPercent?: number;
}

/** A slice that is thinner than this part of the whole would not be seen. */
const _SLICE_VALUE_THRESHOLD = 0.0001;
const MAX_SHARE_FOR_GAPS = 0.25;
/** Between flat slices, in pixels. */
const CLEAR_GAP = 2;

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + Math.max(0, number), 0);

/** From the last series to the first, so that the first one stands at the start of the funnel and is drawn over the others. */
export function getFunnelShares(values: readonly SliceValue[]): SliceShare[] {
  const sizeOf = ({ value = 0, target }: SliceValue) => target ?? value;
  const total = sum(values.map(sizeOf));
  const shares: SliceShare[] = [];
  let taken = 0;
  for (const slice of [...values].reverse()) {
    const size = sizeOf(slice);
    if (size <= 0 || size < _SLICE_VALUE_THRESHOLD * total) continue;
    const valuePercent = size / total;
    taken += valuePercent;
    const fill = slice.target === undefined ? {} : { fillPercent: Math.max(0, slice.value ?? 0) / slice.target };
    shares.push({ series: slice.series, startPercent: Math.max(0, 1 - taken), valuePercent, ...fill });
  }
  return shares;
}

/** From the first series, which is the base, to the last one. */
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

/** `gaps` says how much of the room for gaps is used, from 0 to 1, and `ratio` how much of the length one gap can take. */
export function getSliceGap(gaps: number, length: number, seriesCount: number, ratio: number): number {
  if (gaps <= 0) return 0;
  const most = (MAX_SHARE_FOR_GAPS * length) / Math.max(0, seriesCount - 1);
  return Math.min(gaps * most, Math.max(gaps * ratio * length, CLEAR_GAP));
}
