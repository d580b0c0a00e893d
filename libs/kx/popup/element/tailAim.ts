/** Extent along one axis of the page. */
export interface Span {
  readonly start: number;
  readonly size: number;
}

/** Half the size of a tail plus the rounded corner beside it, in pixels. */
const corner = 18;

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), Math.max(least, most));

/**
 * Returns the position of the tail's center along the edge of the popup. `move` is the distance that the popup has to
 * move for the tail to hit the target, if they only touch at a corner.
 */
export function aimTail(target: Span, popup: Span): { readonly at: number; readonly move: number } {
  const start = target.start - popup.start;
  const at = clamp(start + target.size / 2, corner, popup.size - corner);
  const inside = Math.min(target.size / 2, corner / 2);
  return { at, move: clamp(at, start + inside, start + target.size - inside) - at };
}
