import { findRowAtTop } from './rowAtTop.ts';
import type { ScrollerView } from './scrollerView.ts';

/** Number of rows to remember. There are several, because the first ones may be removed. */
const heldRowCount = 20;

const topOf = (row: Element | undefined) => row?.getBoundingClientRect().top ?? 0;

function scrollBy({ scroller }: ScrollerView, distance: number): void {
  if (Math.abs(distance) >= 1) scroller.scrollTop += distance;
}

/**
 * Returns a function that scrolls back to the very top, where new rows become visible. Chromium scrolls to a focused
 * row when it moves.
 */
function holdTop({ scroller }: ScrollerView): () => void {
  return () => {
    if (scroller.scrollTop > 0) scroller.scrollTop = 0;
  };
}

/** Returns a function that scrolls by the distance that most of these rows have moved in the meantime. */
function follow(view: ScrollerView, rows: readonly HTMLElement[], getTop: (row: HTMLElement) => number): () => void {
  // Relative to the scroller, because the page may move the whole list in the meantime.
  const topWithin = (row: HTMLElement) => getTop(row) - view.top;
  const visibleRows = rows
    .map((row) => ({ row, top: topWithin(row) }))
    .filter(({ top }) => top < view.scroller.clientHeight);
  return () => {
    const distances = visibleRows.flatMap(({ row, top }) => (row.isConnected ? topWithin(row) - top : []));
    const countLike = (distance: number) => distances.filter((each) => Math.abs(each - distance) < 1).length;
    // Some rows may have moved within the list, so the most common distance counts.
    const [distance = 0] = distances.toSorted((one, other) => countLike(other) - countLike(one));
    scrollBy(view, distance);
  };
}

/**
 * Remembers the positions of the visible rows before others are added or removed. The returned function scrolls back to
 * them, or to the very top. Browsers also keep rows in place, but not if they're focused or at the upper edge.
 */
export function holdRows(view: ScrollerView, list: Element, rows: readonly HTMLElement[]): () => void {
  const { scroller } = view;
  if (scroller.scrollTop <= 0) return holdTop(view);
  const findEnd = () => list.getBoundingClientRect().bottom - view.top;
  const end = findEnd();
  if (end <= 0) return () => scrollBy(view, findEnd() - end);
  const first = findRowAtTop(rows.length, (index) => topOf(rows[index]), view.top) ?? 0;
  return follow(view, rows.slice(first, first + heldRowCount), topOf);
}

/** Like `holdRows`, for cards that are positioned by a script, which browsers don't keep in place. */
export function holdCards(
  view: ScrollerView,
  cards: readonly HTMLElement[],
  getTop: (card: HTMLElement) => number,
): () => void {
  if (view.scroller.scrollTop <= 0) return holdTop(view);
  const first = cards.findIndex((card) => getTop(card) + card.offsetHeight > view.top);
  return first < 0 ? () => {} : follow(view, cards.slice(first, first + heldRowCount), getTop);
}
