import { OverviewUtils } from '../../plx/overview/overviewUtils.ts';

export const TimeAxisUtils = {
  supportsTouch: OverviewUtils.supportsTouch,
  /** Where a time lies on a length that shows the whole range. */
  getDatePosition: OverviewUtils.getDatePosition,
  /** The time that lies there. */
  getPositionDate: OverviewUtils.getPositionDate,
} as const;
