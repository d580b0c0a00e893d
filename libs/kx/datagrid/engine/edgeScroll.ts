import type { GridAxis } from '../../providers/older/gridContract.ts';
import { HeldScroll, type HeldView } from '../../widget/gestures/heldScroll.ts';
import type { GridHost } from './host.ts';
import { seenBox } from './seenCells.ts';

/** The cells of a grid, of which only rows or columns may scroll. */
export const viewOfCells = (host: GridHost, axis: GridAxis | 'both' = 'both'): HeldView => ({
  get box() {
    return seenBox(host);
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

/** Scrolls on while the user holds something near an edge of the cells. */
export class EdgeScroll extends HeldScroll {
  constructor(host: GridHost, axis: GridAxis | 'both', follow: () => void, margin?: number) {
    super(viewOfCells(host, axis), follow, margin);
  }
}
