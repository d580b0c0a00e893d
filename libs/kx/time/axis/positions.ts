import { Agent } from '../../plx/util/agent.ts';
import type { TimeAxis } from './timeAxis.ts';
import { TimeAxisUtils } from './timeAxisUtils.ts';

/** Whether time runs from right to left. */
export const isMirrored = (axis: TimeAxis): boolean => !axis.isVertical() && Agent.isRightToLeft(axis.getCtx());

/** Returns the position of a time on the axis, from the left or top. */
export function getPosition(axis: TimeAxis, time: number): number {
  const length = axis.getContentLength();
  const position = TimeAxisUtils.getDatePosition(axis.getStartTime(), axis.getEndTime(), time, length);
  return isMirrored(axis) ? length - position : position;
}
