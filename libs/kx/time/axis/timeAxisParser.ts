/*
 * Turns the options of a time axis into the properties that the axis works with. Times become
 * numbers, the predefined tables become `TimeTableScale` lookups by scale name, and the
 * orientation gets its default.
 */
import type { TimeScale } from '../scales.ts';
import type { TimeTables } from '../timeOptions.ts';
import { toTime } from '../times.ts';
import type { TimeAxisOptions } from './timeAxisOptions.ts';
import { TimeTableScale } from './timeTable.ts';

type Tables = ReadonlyMap<string, TimeTableScale>;

export interface TimeAxisProperties
  extends Pick<TimeAxisOptions, 'id' | 'shortDesc' | 'scale' | 'converter' | 'zoomOrder'> {
  readonly start: number | undefined;
  readonly end: number | undefined;
  readonly inlineStyle: TimeAxisOptions['style'];
  readonly itemPosition: string | undefined;
  readonly customTimeScales: Tables;
  readonly customFormatScales: Tables;
  readonly orientation: 'horizontal' | 'vertical';
}

/**
 * Parsing does not guarantee a range or a scale, so a caller has to check all three fields before
 * it narrows to this type.
 */
export type UsableProperties = TimeAxisProperties & {
  readonly start: number;
  readonly end: number;
  readonly scale: TimeScale;
};

/**
 * Missing tables give an empty map, so a lookup by scale name needs no check for undefined first.
 */
const toTables = (tables: TimeTables | undefined): Tables =>
  new Map(Object.entries(tables ?? {}).map(([scale, table]) => [scale, new TimeTableScale(table)]));

export function parseTimeAxisOptions(options: TimeAxisOptions): TimeAxisProperties {
  const { id, shortDesc, scale, converter, zoomOrder, orientation = 'horizontal' } = options;
  return {
    id,
    shortDesc,
    scale,
    converter,
    zoomOrder,
    orientation,
    start: toTime(options.start),
    end: toTime(options.end),
    inlineStyle: options.style,
    itemPosition: options._ip,
    customTimeScales: toTables(options._cts),
    customFormatScales: toTables(options._cfs),
  };
}
