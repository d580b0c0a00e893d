import type { TextMeasure } from './tickLabels.ts';

/** Space and measurements that an axis needs to lay out its labels. */
export interface LabelSpace {
  readonly measure: TextMeasure;
  /** Space across the axis, without the title. */
  readonly depth: number;
  /** Gap between two levels of labels. */
  readonly levelGap: number;
  /** Converts a time to the value that date converters expect. Undefined if they expect milliseconds. */
  readonly toConverterDate?: (time: number) => unknown;
}
