/** Finest first. */
export const VALID_SCALES = ['seconds', 'minutes', 'hours', 'days', 'weeks', 'months', 'quarters', 'years'] as const;

export type TimeScaleName = (typeof VALID_SCALES)[number];

/** Where a label sits in its interval. */
export type ScaleLabelPosition = 'start' | 'center';

/** A scale of the application's own, such as shifts or fiscal quarters. */
export interface TimeComponentScale {
  readonly name: string;
  /** "auto" is the start. */
  readonly labelPosition?: ScaleLabelPosition | 'auto';
  /** Writes the label of an interval. Gets its start as local ISO text with the offset from UTC. */
  readonly formatter: (date: string) => string;
  /**
   * The start of the interval that holds the time, and that of the next one, in milliseconds. Scales without it have the intervals
   * of the scale that they are named after, or else days.
   */
  readonly getInterval?: (time: number) => readonly [start: number, end: number];
}

/** Other names than those of `TimeScaleName` stand for lists of times that come with the options. */
export type TimeScale = TimeScaleName | TimeComponentScale | (string & {});

export const isValidScaleName = (scale: unknown): scale is TimeScaleName => VALID_SCALES.some((name) => name === scale);

export const isTimeComponentScale = (scale: unknown): scale is TimeComponentScale =>
  typeof scale === 'object' &&
  scale !== null &&
  'name' in scale &&
  'formatter' in scale &&
  typeof scale.formatter === 'function';

/** Whether its intervals are parts of a day. */
export const isFineScale = (scale: unknown): boolean => scale === 'hours' || scale === 'minutes' || scale === 'seconds';

/** By which tables of options know a scale. */
export const getScaleName = (scale: TimeScale): string => (typeof scale === 'string' ? scale : scale.name);

/** A scale of the application's own never equals the one that it is named after. */
export const isEqualScale = (one: TimeScale | undefined, other: TimeScale | undefined): boolean =>
  typeof one === typeof other && (one && getScaleName(one)) === (other && getScaleName(other));
