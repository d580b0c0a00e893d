/** An item along the belt, in pixels from where the first one begins. */
export interface Span {
  readonly start: number;
  readonly end: number;
}

export interface BeltView {
  /** How far the belt has moved. */
  readonly scroll: number;
  /** The length of what can be seen of it. */
  readonly length: number;
  /** What an arrow covers at an end, as long as the belt goes on there. */
  readonly arrow: number;
}

const endOf = (items: readonly Span[]) => items.at(-1)?.end ?? 0;

export const maximumOf = (items: readonly Span[], length: number): number => Math.max(endOf(items) - length, 0);

/** Browsers round what they lay out. */
const slack = 1;

/** Returns where the belt shows the first item next to its arrow that is not wholly in view now. */
export function stepForward(items: readonly Span[], view: BeltView): number {
  const { scroll, length, arrow } = view;
  const maximum = maximumOf(items, length);
  const edge = scroll + length - (scroll < maximum ? arrow : 0);
  const next = items.find(({ end }) => end > edge + slack);
  const start = (next?.start ?? 0) - arrow;
  // An item that is longer than the view is shown part by part.
  return Math.min(start > scroll + slack ? start : scroll + length - 2 * arrow, maximum);
}

/** Returns where the belt shows as many as fit of the items before those in view. */
export function stepBack(items: readonly Span[], { scroll, length, arrow }: BeltView): number {
  const edge = scroll + (scroll > 0 ? arrow : 0);
  const last = items.findLast(({ start }) => start < edge - slack);
  const room = length - 2 * arrow;
  const first = last && items.find(({ start }) => last.end - start <= room + slack);
  const start = first ? first.start - arrow : scroll - room;
  return Math.max(start < scroll - slack ? start : scroll - room, 0);
}

/** Returns where the belt shows an item, or undefined if it does already. */
export function scrollToShow({ start, end }: Span, { scroll, length, arrow }: BeltView): number | undefined {
  const isShown = end <= scroll + length + slack && start >= scroll + (scroll > 0 ? arrow : 0) - slack;
  return isShown ? undefined : Math.max(start - arrow, 0);
}
