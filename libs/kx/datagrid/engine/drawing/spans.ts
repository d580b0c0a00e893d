export interface Span {
  readonly index: number;
  readonly extent: number;
}

/**
 * Adjusts a span of rows or columns when others are inserted at an index or, if `by` is negative, removed. Undefined if
 * nothing of the span is left.
 */
export function shiftSpan(index: number, extent: number, at: number, by: number): Span | undefined {
  if (by > 0) {
    if (index >= at) return { index: index + by, extent };
    return { index, extent: index + extent > at ? extent + by : extent };
  }
  const removedEnd = at - by;
  const remaining = extent - Math.max(0, Math.min(index + extent, removedEnd) - Math.max(index, at));
  return remaining > 0
    ? { index: index - Math.max(0, Math.min(index, removedEnd) - at), extent: remaining }
    : undefined;
}
