import type { TimeAxis } from './timeAxis.ts';

/**
 * Lets the axes go to finer or coarser scales, as far as the length of the content calls for it. The first axis decides, and they all
 * go together: once one of them has no further scale, the others stay as well.
 */
export function stepScales(
  [master, ...others]: readonly [TimeAxis, ...TimeAxis[]],
  contentLength: number,
  isZoomingIn: boolean,
): void {
  const axes = [master, ...others];
  const step = isZoomingIn ? -1 : 1;
  for (;;) {
    const level = master.getZoomLevelOrder();
    const lengths = master.getZoomLevelLengths();
    const canStep = axes.every((axis) => axis.getZoomLevelLengths()[axis.getZoomLevelOrder() + step] !== undefined);
    const isDue = isZoomingIn
      ? contentLength >= (lengths[level - 1] ?? Number.POSITIVE_INFINITY)
      : contentLength < (lengths[level] ?? 0);
    if (!canStep || !isDue) return;
    for (const axis of axes) {
      axis.setZoomLevelOrder(axis.getZoomLevelOrder() + step);
      if (isZoomingIn) axis.decreaseScale();
      else axis.increaseScale();
    }
  }
}
