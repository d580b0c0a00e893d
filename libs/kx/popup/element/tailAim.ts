/** Extent along one axis of the page. */
export interface Span {
  readonly start: number;
  readonly size: number;
}

/** Half the size of a tail plus the rounded corner beside it, in pixels. */
const minDistanceFromCorner = 18;

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), Math.max(min, max));

/**
 * Returns the position of the tail's center along the edge of the popup. If popup and target only touch at a corner,
 * the popup has to move by `popupShift` for the tail to hit the target.
 */
export function aimTail(target: Span, popup: Span): { readonly tailCenter: number; readonly popupShift: number } {
  const start = target.start - popup.start;
  const tailCenter = clamp(start + target.size / 2, minDistanceFromCorner, popup.size - minDistanceFromCorner);
  const overlap = Math.min(target.size / 2, minDistanceFromCorner / 2);
  return {
    tailCenter,
    popupShift: clamp(tailCenter, start + overlap, start + target.size - overlap) - tailCenter,
  };
}
