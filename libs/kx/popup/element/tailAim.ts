/** The extent of something along one direction of the page. */
export interface Span {
  readonly start: number;
  readonly size: number;
}

/** Half a tail and the round corner beside it, in pixels. */
const corner = 18;

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), Math.max(least, most));

/**
 * Where along the edge of a popup the middle of its tail points to the target, and how far the popup has to move for
 * that where they only touch at a corner.
 */
export function aimTail(target: Span, popup: Span): { readonly at: number; readonly move: number } {
  const start = target.start - popup.start;
  const at = clamp(start + target.size / 2, corner, popup.size - corner);
  const inside = Math.min(target.size / 2, corner / 2);
  return { at, move: clamp(at, start + inside, start + target.size - inside) - at };
}
