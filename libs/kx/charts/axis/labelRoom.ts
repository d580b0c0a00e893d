import type { TextMeasure } from './tickLabels.ts';

/** What an axis has to know of its surroundings to lay out its labels. */
export interface LabelRoom {
  readonly measure: TextMeasure;
  /** Across the axis, without the title. */
  readonly depth: number;
  /** Between two levels of labels. */
  readonly levelGap: number;
  /** What converters of dates read, where it isn't milliseconds. */
  readonly toConverterDate?: (time: number) => unknown;
}
