import { Agent } from '../util/agent.ts';

/** Times can be any numbers. For example, a chart counts its groups. */
export const OverviewUtils = {
  supportsTouch: (): boolean => Agent.isTouchDevice(),

  /** Returns the position of a time on a length that represents the whole range. */
  getDatePosition: (min: number, max: number, time: number, length: number): number =>
    max > min ? ((time - min) / (max - min)) * length : 0,

  /** Returns the time at a position. */
  getPositionDate: (min: number, max: number, position: number, length: number): number =>
    length > 0 ? min + (position / length) * (max - min) : min,
} as const;
