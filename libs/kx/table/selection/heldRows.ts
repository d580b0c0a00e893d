import type { HeldView } from '../../widget/gestures/heldScroll.ts';
import type { TableHost } from '../host.ts';

/** The rows of a table, which scroll on while the user draws a range beyond those that are seen. */
export const viewOfRows = (host: TableHost): HeldView => ({
  get box() {
    const { layout } = host.parts;
    const { left, right } = layout.scroller.getBoundingClientRect();
    return { ...layout.sight, left, right };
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
export function rowNear({ rows, parts }: TableHost, { clientX, clientY }: MouseEvent): number {
  const { top, bottom } = parts.layout.sight;
  const { left, right } = parts.layout.scroller.getBoundingClientRect();
  const x = Math.max(left, Math.min(clientX, right - 1));
  const y = Math.max(top, Math.min(clientY, bottom - 1));
  return rows.indexOf(rows.around(document.elementFromPoint(x, y)));
}
