import type { TimeAxis } from './timeAxis.ts';

/**
 * Switches the axes to the finer or coarser scales that suit the length of the content. The first axis decides, and all
 * of them switch together. If one has no further scale, none of them switches.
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
    const isLengthReached = isZoomingIn
      ? contentLength >= (lengths[level - 1] ?? Number.POSITIVE_INFINITY)
      : contentLength < (lengths[level] ?? 0);
    if (!canStep || !isLengthReached) return;
    for (const axis of axes) {
      axis.setZoomLevelOrder(axis.getZoomLevelOrder() + step);
      if (isZoomingIn) axis.decreaseScale();
      else axis.increaseScale();
    }
  }
}
