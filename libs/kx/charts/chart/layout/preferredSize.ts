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

export interface Measuring {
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
  { type, previous, space, axisSpace, measuresWhenOff }: Measuring,
): Dimension {
  const { position, size, maxSize } = options;
  if (position === 'radial' || position === 'tangential') return new Dimension(0, 0);
  const isFlat = isHorizontalPosition(position);
  const gap = getTickLabelGapSize(chart, type);
  const whole = isFlat ? axisSpace.h : axisSpace.w;
  const deep = (depth: number) =>
    isFlat ? new Dimension(space.w, Math.max(0, depth)) : new Dimension(Math.max(0, depth), space.h);
  const most = getSizeInPixels(maxSize ?? DEFAULT_AXIS_MAX_SIZE, whole) - gap;

  const measure = (): Dimension | undefined => {
    if (options.rendered === 'off' && !measuresWhenOff) return deep(0);
    if (options.isStandalone) return deep(whole - gap);
    if (size !== undefined) {
      const requestedSize = getSizeInPixels(size, whole) - gap;
      return deep(maxSize === undefined ? requestedSize : Math.min(requestedSize, most));
    }
    if (!options._duringZoomAndScroll || !previous) return undefined;
    if (!isFlat) return deep(previous.getWidth());
    const isReversed = Agent.isRightToLeft(chart.getCtx());
    options._startOverflow = isReversed ? previous.getRightOverflow() : previous.getLeftOverflow();
    options._endOverflow = isReversed ? previous.getLeftOverflow() : previous.getRightOverflow();
    return deep(previous.getHeight());
  };

  const known = measure();
  if (!known) {
    const room = deep(most);
    return axis.getPreferredSize(options, room.w, room.h, measuresWhenOff);
  }
  // Measures the axis anyway, because the room for labels is computed from its scale.
  if (type !== 'x' && isYAdjustmentNeeded(chart)) axis.getPreferredSize(options, known.w, known.h, true);
  return known;
}
