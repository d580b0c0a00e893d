import { TIME_UNITS, type TimeUnit } from '../plx/time/timeSteps.ts';

/** Finest first. */
export const VALID_SCALES = TIME_UNITS;

export type TimeScaleName = TimeUnit;

/** Position of a label in its interval. */
export type ScaleLabelPosition = 'start' | 'center';

/** Custom scale of an application, such as shifts or fiscal quarters. */
export interface TimeComponentScale {
  readonly name: string;
  /** "auto" means "start". */
  readonly labelPosition?: ScaleLabelPosition | 'auto';
  /** Returns the label of an interval. Gets the start of the interval as local ISO text with the UTC offset. */
  readonly formatter: (date: string) => string;
  /**
   * Returns the start of the interval that contains the time, and the start of the next one, in milliseconds. Without
   * it, the scale uses the intervals of the built-in scale with the same name, or days.
   */
  readonly getInterval?: (time: number) => readonly [start: number, end: number];
}

/** Names other than those of `TimeScaleName` refer to lists of times in the options. */
export type TimeScale = TimeScaleName | TimeComponentScale | (string & {});

export const isValidScaleName = (scale: unknown): scale is TimeScaleName => VALID_SCALES.some((name) => name === scale);

export const isTimeComponentScale = (scale: unknown): scale is TimeComponentScale =>
  typeof scale === 'object' &&
  scale !== null &&
  'name' in scale &&
  'formatter' in scale &&
  typeof scale.formatter === 'function';

/** True for scales with intervals shorter than a day. */
export const isFineScale = (scale: unknown): boolean => scale === 'hours' || scale === 'minutes' || scale === 'seconds';

/** Returns the name under which options list a scale. */
export const getScaleName = (scale: TimeScale): string => (typeof scale === 'string' ? scale : scale.name);

/** A custom scale never equals the built-in scale with the same name. */
export const isEqualScale = (one: TimeScale | undefined, other: TimeScale | undefined): boolean =>
  typeof one === typeof other && (one && getScaleName(one)) === (other && getScaleName(other));
