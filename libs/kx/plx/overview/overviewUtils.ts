import { Agent } from '../util/agent.ts';

/** Times are any numbers here: a chart counts groups. */
export const OverviewUtils = {
  supportsTouch: (): boolean => Agent.isTouchDevice(),

  /** Where a time lies on a length that shows the whole range. */
  getDatePosition: (min: number, max: number, time: number, length: number): number =>
    max > min ? ((time - min) / (max - min)) * length : 0,

  /** The time that lies there. */
  getPositionDate: (min: number, max: number, position: number, length: number): number =>
    length > 0 ? min + (position / length) * (max - min) : min,
} as const;
