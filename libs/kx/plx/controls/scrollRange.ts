/** Scrollable range, or its visible part. */
export interface ScrollRange {
  readonly min: number;
  readonly max: number;
}

/** Moves a part into the whole range without changing its length. A part that is too long becomes the whole range. */
export function keepInside({ min, max }: ScrollRange, whole: ScrollRange): ScrollRange {
  const extent = max - min;
  if (extent >= whole.max - whole.min) return whole;
  if (min < whole.min) return { min: whole.min, max: whole.min + extent };
  if (max > whole.max) return { min: whole.max - extent, max: whole.max };
  return { min, max };
}

/** Widens a part around its center if it's shorter than `extent`. */
export function widen(part: ScrollRange, extent: number, whole: ScrollRange): ScrollRange {
  const missingLength = Math.min(extent, whole.max - whole.min) - (part.max - part.min);
  if (missingLength <= 0) return part;
  return keepInside({ min: part.min - missingLength / 2, max: part.max + missingLength / 2 }, whole);
}

/** Returns the value that has the same relative position in another range. */
export function mapToRange(value: number, from: ScrollRange, to: ScrollRange): number {
  const share = from.max > from.min ? (value - from.min) / (from.max - from.min) : 0;
  return to.min + share * (to.max - to.min);
}
