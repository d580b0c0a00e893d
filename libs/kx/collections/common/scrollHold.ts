import { findCommonDistance } from 'vdom-components/utils';
import { findRowAtTop } from './rowAtTop.ts';
import type { ScrollerView } from './scrollerView.ts';

/** Maximum number of visible rows to measure. */
const heldRowCount = 20;

const topOf = (row: Element | undefined) => row?.getBoundingClientRect().top ?? 0;

/**
 * Returns a function that scrolls back to the current position. Needed at the start of a list, where new rows become
 * visible: Chromium scrolls to a focused row when it moves.
 */
function holdStill({ scroller }: ScrollerView): () => void {
  const top = Math.max(0, scroller.scrollTop);
  return () => {
    if (Math.abs(scroller.scrollTop - top) >= 1) scroller.scrollTop = top;
  };
}

/** Whether the start of a list is visible, given the top edge of its first row. The scroller may be the whole page. */
export const isStartVisible = (view: ScrollerView, firstTop: number | undefined): boolean =>
  firstTop !== undefined && firstTop > view.top - 1;

/**
 * Remembers the positions of the visible rows. The returned function returns how far to scroll so that most of them are
 * there again, or undefined if all were removed. `rows` must begin with the first visible one. `getTop` returns the top
 * edge of a row in the window, or undefined if it was removed.
 */
export function trackRows<Row>(
  view: ScrollerView,
  rows: readonly Row[],
  getTop: (row: Row) => number | undefined,
): () => number | undefined {
  // Relative to the scroller, because the page may move the whole list in the meantime.
  const distanceOf = (row: Row, previousTop: number) => {
    const top = getTop(row);
    return top === undefined ? [] : [top - view.top - previousTop];
  };
  const { scrollTop } = view.scroller;
  const height = view.bottom - view.top;
  const visibleRows = rows
    .slice(0, heldRowCount)
    .flatMap((row) => distanceOf(row, 0).map((top) => ({ row, top })))
    .filter(({ top }) => top < height);
  return () => {
    const distances = visibleRows.flatMap(({ row, top }) => distanceOf(row, top));
    // The list may have scrolled between several changes.
    return distances.length > 0 ? findCommonDistance(distances, view.movedSince(scrollTop)) : undefined;
  };
}

const topIfConnected = (row: Element) => (row.isConnected ? topOf(row) : undefined);

/**
 * Remembers the positions of the visible rows before others are added or removed. The returned function scrolls back to
 * them. At the start of the list, new rows become visible instead. Browsers also keep rows in place, but not if they're
 * focused or at the upper edge.
 */
export function holdRows(view: ScrollerView, list: Element, rows: readonly HTMLElement[]): () => void {
  const { scroller } = view;
  if (scroller.scrollTop <= 0 || isStartVisible(view, rows[0] && topOf(rows[0]))) return holdStill(view);
  const findEnd = () => list.getBoundingClientRect().bottom - view.top;
  const end = findEnd();
  if (end <= 0) return () => view.scrollBy(findEnd() - end);
  const first = findRowAtTop(rows.length, (index) => topOf(rows[index]), view.top) ?? 0;
  const findDistance = trackRows(view, rows.slice(first), topIfConnected);
  return () => view.scrollBy(findDistance() ?? 0);
}

/** Like `holdRows`, for cards that are positioned by a script, which browsers don't keep in place. */
export function holdCards(
  view: ScrollerView,
  cards: readonly HTMLElement[],
  getTop: (card: HTMLElement) => number,
): () => void {
  if (view.scroller.scrollTop <= 0 || isStartVisible(view, cards[0] && getTop(cards[0]))) return holdStill(view);
  const first = cards.findIndex((card) => getTop(card) + card.offsetHeight > view.top);
  if (first < 0) return () => {};
  const findDistance = trackRows(view, cards.slice(first), (card) => (card.isConnected ? getTop(card) : undefined));
  return () => view.scrollBy(findDistance() ?? 0);
}
