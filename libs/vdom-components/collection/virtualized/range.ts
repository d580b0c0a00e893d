/** Rows from `start` up to, but not including, `end`. */
export interface RowRange {
  readonly start: number;
  readonly end: number;
}

export type RangeExtractor = (visible: RowRange, count: number) => RowRange;

/**
 * Creates the default function for choosing the rows to render: the visible ones and some beyond either edge, so that
 * no gaps appear while scrolling. The range changes in steps, so that most scroll events don't cause rendering.
 */
export function getDefaultRangeExtractor(overscan = 8): RangeExtractor {
  const step = Math.max(1, overscan >> 1);
  return ({ start, end }, count) => ({
    start: Math.max(0, Math.floor((start - overscan) / step) * step),
    end: Math.min(count, Math.ceil((end + overscan) / step) * step),
  });
}
