import { OverviewUtils } from '../../plx/overview/overviewUtils.ts';

export const TimeAxisUtils = {
  supportsTouch: OverviewUtils.supportsTouch,
  /** Returns the position of a time on a length that shows the whole range. */
  getDatePosition: OverviewUtils.getDatePosition,
  /** Returns the time at such a position. */
  getPositionDate: OverviewUtils.getPositionDate,
} as const;
