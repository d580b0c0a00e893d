import type { ScrollerView } from '../common/scrollerView.ts';
import { findRowAtTop } from './rowAtTop.ts';

/** Number of rows to remember. There are several, because the first ones may be removed. */
const heldRowCount = 20;

const topOf = (row: Element | undefined) => row?.getBoundingClientRect().top ?? 0;

/** Whether the browser itself keeps rows in place. The application can turn that off. */
function isHeldByBrowser(scroller: Element): boolean {
  return getComputedStyle(scroller).overflowAnchor === 'auto';
}

/**
 * Remembers the positions of the visible rows before others are added or removed. The returned function scrolls back to
 * them. At the very top, it does nothing, so that new rows become visible.
 */
export function holdRows(view: ScrollerView, list: Element, rows: readonly Element[]): () => void {
  const { scroller } = view;
  if (scroller.scrollTop <= 0 || isHeldByBrowser(scroller)) return () => {};
  const viewTop = view.top;
  const end = list.getBoundingClientRect().bottom;
  const compensate = (movement: number) => {
    if (Math.abs(movement) >= 1) scroller.scrollTop += movement;
  };
  if (end <= viewTop) return () => compensate(list.getBoundingClientRect().bottom - end);
  const first = findRowAtTop(rows.length, (index) => topOf(rows[index]), viewTop) ?? 0;
  const rememberedRows = rows.slice(first, first + heldRowCount).map((row) => ({ row, top: topOf(row) }));
  return () => {
    const reference = rememberedRows.find(({ row }) => row.isConnected);
    if (reference && reference.top < viewTop + scroller.clientHeight) compensate(topOf(reference.row) - reference.top);
  };
}
