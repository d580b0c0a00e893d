/** Rows from one position up to, but without, another. */
export interface RowRange {
  readonly start: number;
  readonly end: number;
}

export type RangeExtractor = (visible: RowRange, count: number) => RowRange;

/**
 * Makes the usual choice of rows to draw: those on show and some beyond either edge, so that a scrolling finger meets no
 * gap. It changes in steps, so that most movements redraw nothing.
 */
export function getDefaultRangeExtractor(overscan = 8): RangeExtractor {
  const step = Math.max(1, overscan >> 1);
  return ({ start, end }, count) => ({
    start: Math.max(0, Math.floor((start - overscan) / step) * step),
    end: Math.min(count, Math.ceil((end + overscan) / step) * step),
  });
}
