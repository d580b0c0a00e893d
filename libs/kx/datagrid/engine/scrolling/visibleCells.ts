import type { GridAxis } from '../../../providers/gridContract.ts';
import type { ScrollableView } from '../../../widget/gestures/edgeScroll.ts';
import type { GridHost } from '../host.ts';
import type { GridCell } from '../types.ts';

/** Returns the visible area of the cells, between the headers, in coordinates of the browser window. */
function getVisibleBox({ frame }: GridHost): ScrollableView['box'] {
  const { databody, headers } = frame;
  const { top, left } = databody.getBoundingClientRect();
  const isRtl = getComputedStyle(databody).direction === 'rtl';
  const [atLeft, atRight] = isRtl ? [headers.rowEnd, headers.row] : [headers.row, headers.rowEnd];
  return {
    top: top + headers.column.element.offsetHeight,
    bottom: top + databody.clientHeight - headers.columnEnd.element.offsetHeight,
    left: left + databody.clientLeft + atLeft.element.offsetWidth,
    right: left + databody.clientLeft + databody.clientWidth - atRight.element.offsetWidth,
  };
}

/** Lets the grid scroll while the user drags something over the cells. With an axis, it scrolls only along that one. */
export const viewOfCells = (host: GridHost, axis: GridAxis | 'both' = 'both'): ScrollableView => ({
  get box() {
    return getVisibleBox(host);
  },
  scrollBy: ({ x, y }) => {
    const { viewport } = host.parts;
    const { top, left } = viewport;
    const isRtl = getComputedStyle(host.frame.databody).direction === 'rtl';
    const down = axis === 'column' ? 0 : y;
    const across = axis === 'row' ? 0 : isRtl ? -x : x;
    if (down !== 0 || across !== 0) viewport.scrollTo({ top: top + down, left: left + across });
    return viewport.top !== top || viewport.left !== left;
  },
});

/** Returns the cell under the pointer or, if the pointer is outside of the cells, the nearest one. */
export function cellNear(host: GridHost, { clientX, clientY }: MouseEvent): GridCell | undefined {
  const { top, bottom, left, right } = getVisibleBox(host);
  const within = (at: number, from: number, to: number) => Math.max(from, Math.min(at, to - 1));
  const x = within(clientX, Math.max(0, left), Math.min(right, innerWidth));
  const y = within(clientY, Math.max(0, top), Math.min(bottom, innerHeight));
  return host.cells.containing(document.elementFromPoint(x, y));
}

/** Whether any part of a row or column is visible. */
export function isVisible({ windows, parts }: GridHost, axis: GridAxis, index: number): boolean {
  const { top, height, left, width } = parts.viewport;
  const [from, length] = axis === 'row' ? [top, height] : [left, width];
  const { [axis]: window } = windows;
  return window.positionOf(index + 1) > from && window.positionOf(index) < from + length;
}
