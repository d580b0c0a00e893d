import type { ScrollerView } from '../common/scrollerView.ts';
import { findRowAtTop } from './rowAtTop.ts';

/** So many rows are remembered, since the first of them may be those that go. */
const reach = 20;

const topOf = (row: Element | undefined) => row?.getBoundingClientRect().top ?? 0;

/** Browsers that do so by themselves only leave it out where the page says so. */
function isHeldByBrowser(scroller: Element): boolean {
  return getComputedStyle(scroller).overflowAnchor === 'auto';
}

/**
 * Remembers what the user reads before rows come or go. What it returns puts that back in its place. At the very top nothing
 * is held, so that new rows are seen.
 */
export function holdRows(view: ScrollerView, list: Element, rows: readonly Element[]): () => void {
  const { scroller } = view;
  if (scroller.scrollTop <= 0 || isHeldByBrowser(scroller)) return () => {};
  const line = view.top;
  const end = list.getBoundingClientRect().bottom;
  const putBack = (movement: number) => {
    if (Math.abs(movement) >= 1) scroller.scrollTop += movement;
  };
  if (end <= line) return () => putBack(list.getBoundingClientRect().bottom - end);
  const first = findRowAtTop(rows.length, (index) => topOf(rows[index]), line) ?? 0;
  const held = rows.slice(first, first + reach).map((row) => ({ row, top: topOf(row) }));
  return () => {
    const kept = held.find(({ row }) => row.isConnected);
    if (kept && kept.top < line + scroller.clientHeight) putBack(topOf(kept.row) - kept.top);
  };
}
