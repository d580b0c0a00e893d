import { rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { ScrollerView } from '../common/scrollerView.ts';
import { isStartVisible, trackRows } from '../common/scrollHold.ts';
import { findItemAt } from './itemAtTop.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

const topOf = ({ element }: ListItem) => element.getBoundingClientRect().top;

/**
 * Call this before rows are added, moved or removed. The returned function scrolls the visible rows back to where they
 * were. Browsers do that, too, but hold a row even if only its edge is visible, and sometimes stop until the user
 * scrolls. At the start of the list, it does nothing, so that new rows become visible. Rows with keys in `moving` may
 * move elsewhere, so they aren't held.
 */
export function holdPosition(host: ListHost, moving?: ReadonlySet<unknown>): () => void {
  const { items } = host;
  rememberItems(host.list);
  // Measuring the scroller takes long in large lists, so lists that weren't scrolled skip it.
  if (host.read('scrollPosition')?.y === 0) return () => {};
  const view = new ScrollerView(host.getScroller());
  const { scroller } = view;
  if (scroller.scrollTop <= 0 || scroller.clientHeight === 0) return () => {};
  const { shown } = items;
  const first = findItemAt(shown, topOf, view.top);
  if (!first || (first === shown[0] && isStartVisible(view, topOf(first)))) return () => {};
  const rows = shown.slice(shown.indexOf(first)).filter(({ key }) => !moving?.has(key));
  const topOfCurrent = ({ key }: ListItem) => {
    const item = items.get(key);
    return item && topOf(item);
  };
  const findDistance = trackRows(view, rows, topOfCurrent);
  return () => view.scrollBy(findDistance() ?? 0);
}
