import { ScrollerView } from '../common/scrollerView.ts';
import { findItemAt } from './itemAtTop.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

const topOf = ({ element }: ListItem) => element.getBoundingClientRect().top;

/**
 * Call this before rows are added, moved or removed. The returned function scrolls the first visible row back to where it
 * was. Browsers do that, too, but sometimes stop until the user scrolls. At the very top, it does nothing, so that new
 * rows become visible. Rows with keys in `moving` may move elsewhere, so they aren't held.
 */
export function holdPosition(host: ListHost, moving?: ReadonlySet<unknown>): () => void {
  const { items } = host;
  // Measuring the scroller takes long in large lists, so lists that weren't scrolled skip it.
  if (!host.read('scrollPosition')?.y) return () => {};
  const view = new ScrollerView(host.getScroller());
  const { scroller } = view;
  if (scroller.scrollTop <= 0 || scroller.clientHeight === 0) return () => {};
  const { shown } = items;
  const first = findItemAt(shown, topOf, view.top);
  const held = first && shown.slice(shown.indexOf(first)).find(({ key }) => !moving?.has(key));
  if (!held) return () => {};
  // Relative to the scroller, because the page may move the whole list in the meantime.
  const top = topOf(held) - view.top;
  return () => {
    const item = items.get(held.key);
    const distance = item ? topOf(item) - view.top - top : 0;
    if (Math.abs(distance) >= 1) scroller.scrollTop += distance;
  };
}
