import { Dimension } from '../../../plx/geom/dimension.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import type { ChartAxisView, ChartView } from '../contract.ts';
import { getSizeInPixels } from '../style/sizes.ts';
import { type AxisType, getTickLabelGapSize, isHorizontalPosition } from './axisUtils.ts';
import type { ChartAxis } from './chartAxis.ts';
import { isYAdjustmentNeeded } from './labelRoom.ts';

/** Maximum share of the space for axes that a single axis gets. */
const DEFAULT_AXIS_MAX_SIZE = '40%';

export interface MeasureOptions {
  readonly type: AxisType;
  /** Axis of the previous render. Its size is kept while the user pans. */
  readonly previous: (ChartAxisView & { getWidth(): number; getHeight(): number }) | undefined;
  readonly space: Rectangle;
  readonly axisSpace: Rectangle;
  /** True if the overview chart shows an axis that is turned off in the chart itself. */
  readonly measuresWhenOff: boolean;
}

/** Returns the size that an axis needs beside the plot area. */
export function getPreferredSize(
  chart: ChartView,
  axis: Pick<ChartAxis, 'getPreferredSize'>,
  options: AxisOptions,
  { type, previous, space, axisSpace, measuresWhenOff }: MeasureOptions,
): Dimension {
  const { position, size, maxSize } = options;
  if (position === 'radial' || position === 'tangential') return new Dimension(0, 0);
  const isHorizontalAxis = isHorizontalPosition(position);
  const gap = getTickLabelGapSize(chart, type);
  const availableDepth = isHorizontalAxis ? axisSpace.h : axisSpace.w;
  const createSize = (depth: number) =>
    isHorizontalAxis ? new Dimension(space.w, Math.max(0, depth)) : new Dimension(Math.max(0, depth), space.h);
  const maxDepth = getSizeInPixels(maxSize ?? DEFAULT_AXIS_MAX_SIZE, availableDepth) - gap;

  const getFixedSize = (): Dimension | undefined => {
    if (options.rendered === 'off' && !measuresWhenOff) return createSize(0);
    if (options.isStandalone) return createSize(availableDepth - gap);
    if (size !== undefined) {
      const requestedSize = getSizeInPixels(size, availableDepth) - gap;
      return createSize(maxSize === undefined ? requestedSize : Math.min(requestedSize, maxDepth));
    }
    if (!options._duringZoomAndScroll || !previous) return undefined;
    if (!isHorizontalAxis) return createSize(previous.getWidth());
    const isRightToLeft = Agent.isRightToLeft(chart.getCtx());
    options._startOverflow = isRightToLeft ? previous.getRightOverflow() : previous.getLeftOverflow();
    options._endOverflow = isRightToLeft ? previous.getLeftOverflow() : previous.getRightOverflow();
    return createSize(previous.getHeight());
  };

  const fixedSize = getFixedSize();
  if (!fixedSize) {
    const maxSpace = createSize(maxDepth);
    return axis.getPreferredSize(options, maxSpace.w, maxSpace.h, measuresWhenOff);
  }
  // Measures the axis anyway, because the room for labels is computed from its scale.
  if (type !== 'x' && isYAdjustmentNeeded(chart)) axis.getPreferredSize(options, fixedSize.w, fixedSize.h, true);
  return fixedSize;
}
