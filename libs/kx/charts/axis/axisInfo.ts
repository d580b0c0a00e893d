import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions } from './axisOptions.ts';
import type { BaseAxisInfo } from './baseAxisInfo.ts';
import { DataAxisInfo } from './dataAxisInfo.ts';
import { GroupAxisInfo } from './groupAxisInfo.ts';
import type { LabelRoom } from './labelRoom.ts';
import type { LabelLevel } from './tickLabels.ts';
import { TimeAxisInfo } from './timeAxisInfo.ts';

/** An axis of a chart: where its values lie, and which labels and gridlines it has. */
export interface AxisInfo extends BaseAxisInfo {
  /** The smallest range to which the axis can be zoomed. */
  getMinExtent(): number;
  getMajorTickCoords(): readonly number[];
  getMinorTickCoords(): readonly number[];
  /** The level next to the plot area first. */
  getLabelLevels(): readonly LabelLevel[];
}

export function createAxisInfo(options: AxisOptions, bounds: Rectangle, room: LabelRoom): AxisInfo {
  const { timeAxisType = 'disabled', _isGroupAxis } = options;
  if (timeAxisType !== 'disabled') return new TimeAxisInfo(options, bounds, room);
  return _isGroupAxis ? new GroupAxisInfo(options, bounds, room) : new DataAxisInfo(options, bounds, room);
}
