import type { ScrollableView } from '../../widget/gestures/edgeScroll.ts';
import type { TableHost } from '../host.ts';

/** Returns the area in which the rows are visible. */
function boxOf({ parts }: TableHost): ScrollableView['box'] {
  const { scroller, visibleRange } = parts.layout;
  const { left, right } = scroller.getBoundingClientRect();
  return { top: Math.max(0, visibleRange.top), bottom: Math.min(innerHeight, visibleRange.bottom), left, right };
}

/** The visible area of a table's rows. It scrolls while the user selects a range beyond its edges. */
export const viewOfRows = (host: TableHost): ScrollableView => ({
  get box() {
    return boxOf(host);
  },
  scrollBy: ({ y }) => {
    const { layout, scrollPosition } = host.parts;
    const { scrollTop } = layout;
    if (y !== 0) layout.scrollBy(y);
    if (layout.scrollTop === scrollTop) return false;
    scrollPosition.report();
    return true;
  },
});

/**
 * Returns the index of the row under the pointer, or of the nearest one if the pointer has left the rows. -1 if there
 * is none.
 */
export function rowNear(host: TableHost, { clientX, clientY }: MouseEvent): number {
  const { rows } = host;
  const { top, bottom, left, right } = boxOf(host);
  const x = Math.max(left, Math.min(clientX, right - 1));
  const y = Math.max(top, Math.min(clientY, bottom - 1));
  return rows.indexOf(rows.containing(document.elementFromPoint(x, y)));
}
