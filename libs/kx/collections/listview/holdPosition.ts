import { ScrollerView } from '../common/scrollerView.ts';
import { findItemAt } from './itemAtTop.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

const topOf = ({ element }: ListItem) => element.getBoundingClientRect().top;

/** Whether more than half of an element is above a horizontal line. */
function isMostlyAbove(element: Element, line: number): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return (top + bottom) / 2 < line;
}

/**
 * Call this before rows are added, moved or removed. The returned function scrolls the first visible row back to where
 * it was. Browsers do that, too, but hold a row even if only its edge is visible, and sometimes stop until the user
 * scrolls. At the very top, it does nothing, so that new rows become visible. Rows with keys in `moving` may move
 * elsewhere, so they aren't held.
 */
export function holdPosition(host: ListHost, moving?: ReadonlySet<unknown>): () => void {
  const { items } = host;
  // Measuring the scroller takes long in large lists, so lists that weren't scrolled skip it. Trees don't have the
  // option.
  if (host.read('scrollPosition')?.y === 0) return () => {};
  const view = new ScrollerView(host.getScroller());
  const { scroller } = view;
  if (scroller.scrollTop <= 0 || scroller.clientHeight === 0) return () => {};
  const { shown } = items;
  const first = findItemAt(shown, topOf, view.top);
  const candidates = first ? shown.slice(shown.indexOf(first)).filter(({ key }) => !moving?.has(key)) : [];
  const next = candidates.find(({ content }) => !isMostlyAbove(content, view.top));
  // A row can be higher than the view.
  const held = next && topOf(next) < view.top + scroller.clientHeight ? next : candidates[0];
  if (!held) return () => {};
  // Relative to the scroller, because the page may move the whole list in the meantime.
  const top = topOf(held) - view.top;
  return () => {
    const item = items.get(held.key);
    const distance = item ? topOf(item) - view.top - top : 0;
    if (Math.abs(distance) >= 1) scroller.scrollTop += distance;
  };
}
