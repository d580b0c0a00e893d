/** What is on show, as a part of the whole range. */
export interface ScrollRange {
  readonly min: number;
  readonly max: number;
}

/** Moves a part back into the whole. It keeps its extent, as far as the whole has that. */
export function keepInside({ min, max }: ScrollRange, whole: ScrollRange): ScrollRange {
  const extent = max - min;
  if (extent >= whole.max - whole.min) return whole;
  if (min < whole.min) return { min: whole.min, max: whole.min + extent };
  if (max > whole.max) return { min: whole.max - extent, max: whole.max };
  return { min, max };
}

/** Widens a part that is smaller than the given extent, around its middle. */
export function widen(part: ScrollRange, extent: number, whole: ScrollRange): ScrollRange {
  const missing = Math.min(extent, whole.max - whole.min) - (part.max - part.min);
  if (missing <= 0) return part;
  return keepInside({ min: part.min - missing / 2, max: part.max + missing / 2 }, whole);
}

/** The value that lies in one range where this one lies in another. */
export function moveAlong(value: number, from: ScrollRange, to: ScrollRange): number {
  const share = from.max > from.min ? (value - from.min) / (from.max - from.min) : 0;
  return to.min + share * (to.max - to.min);
}
