import type { HeldView } from '../../widget/gestures/edgeScroll.ts';
import type { TableHost } from '../host.ts';

/** Where rows can be pointed at. */
function boxOf({ parts }: TableHost): HeldView['box'] {
  const { scroller, sight } = parts.layout;
  const { left, right } = scroller.getBoundingClientRect();
  return { top: Math.max(0, sight.top), bottom: Math.min(innerHeight, sight.bottom), left, right };
}

/** The rows of a table, which scroll on while the user draws a range beyond those that are seen. */
export const viewOfRows = (host: TableHost): HeldView => ({
  get box() {
    return boxOf(host);
  },
  scrollBy: ({ y }) => {
    const { layout, scrollPosition } = host.parts;
    const { scrollTop } = layout;
    if (y !== 0) layout.scrollTo({ y: scrollTop + y });
    if (layout.scrollTop === scrollTop) return false;
    scrollPosition.tell();
    return true;
  },
});

/** The index of the row under a pointer or, when that has left the rows, of the nearest one. -1 where there is none. */
export function rowNear(host: TableHost, { clientX, clientY }: MouseEvent): number {
  const { rows } = host;
  const { top, bottom, left, right } = boxOf(host);
  const x = Math.max(left, Math.min(clientX, right - 1));
  const y = Math.max(top, Math.min(clientY, bottom - 1));
  return rows.indexOf(rows.around(document.elementFromPoint(x, y)));
}
