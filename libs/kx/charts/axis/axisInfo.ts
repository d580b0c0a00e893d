import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { AxisOptions } from './axisOptions.ts';
import type { BaseAxisInfo } from './baseAxisInfo.ts';
import { DataAxisInfo } from './dataAxisInfo.ts';
import { GroupAxisInfo } from './groupAxisInfo.ts';
import type { LabelSpace } from './labelSpace.ts';
import type { LabelLevel } from './tickLabels.ts';
import { TimeAxisInfo } from './timeAxisInfo.ts';

/** An axis of a chart. Converts values to coordinates, and positions labels and gridlines. */
export interface AxisInfo extends BaseAxisInfo {
  /** Returns the smallest range that the axis can be zoomed to. */
  getMinExtent(): number;
  getMajorTickCoords(): readonly number[];
  getMinorTickCoords(): readonly number[];
  /** Returns the levels of labels, starting next to the plot area. */
  getLabelLevels(): readonly LabelLevel[];
}

export function createAxisInfo(options: AxisOptions, bounds: Rectangle, labelSpace: LabelSpace): AxisInfo {
  const { timeAxisType = 'disabled', _isGroupAxis } = options;
  if (timeAxisType !== 'disabled') return new TimeAxisInfo(options, bounds, labelSpace);
  return _isGroupAxis ? new GroupAxisInfo(options, bounds, labelSpace) : new DataAxisInfo(options, bounds, labelSpace);
}
