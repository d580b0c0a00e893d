/** Position of an item on the belt, in pixels from the start of the first item. */
export interface Span {
  readonly start: number;
  readonly end: number;
}

export interface BeltView {
  /** Distance that the belt has scrolled. */
  readonly scroll: number;
  /** Length of the visible part of the belt. */
  readonly length: number;
  /** Length that an arrow covers at an end, if the belt continues there. */
  readonly arrow: number;
}

const endOf = (items: readonly Span[]) => items.at(-1)?.end ?? 0;

export const getMaximumScroll = (items: readonly Span[], length: number): number => Math.max(endOf(items) - length, 0);

/** Tolerance in pixels, because browsers round positions and sizes. */
const tolerance = 1;

/**
 * Returns the scroll position that places the next item after the arrow. The next item is the first one whose end isn't
 * visible yet.
 */
export function stepForward(items: readonly Span[], view: BeltView): number {
  const { scroll, length, arrow } = view;
  const maximum = getMaximumScroll(items, length);
  const edge = scroll + length - (scroll < maximum ? arrow : 0);
  const next = items.find(({ end }) => end > edge + tolerance);
  const start = (next?.start ?? 0) - arrow;
  // An item that is longer than the view is shown part by part.
  return Math.min(start > scroll + tolerance ? start : scroll + length - 2 * arrow, maximum);
}

/** Returns the scroll position that shows as many of the previous items as fit. */
export function stepBack(items: readonly Span[], { scroll, length, arrow }: BeltView): number {
  const edge = scroll + (scroll > 0 ? arrow : 0);
  const last = items.findLast(({ start }) => start < edge - tolerance);
  const visibleLength = length - 2 * arrow;
  const first = last && items.find(({ start }) => last.end - start <= visibleLength + tolerance);
  const start = first ? first.start - arrow : scroll - visibleLength;
  return Math.max(start < scroll - tolerance ? start : scroll - visibleLength, 0);
}

/** Returns the scroll position that shows an item. Undefined if it's already visible. */
export function scrollToShow({ start, end }: Span, { scroll, length, arrow }: BeltView): number | undefined {
  const isShown = end <= scroll + length + tolerance && start >= scroll + (scroll > 0 ? arrow : 0) - tolerance;
  return isShown ? undefined : Math.max(start - arrow, 0);
}
