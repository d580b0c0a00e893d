import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { StyleOption } from '../../axis/axisOptions.ts';
import type { ChartItem, ChartSeries, ChartStyleDefaults, NestedItem } from '../chartOptions.ts';
import type { ChartView } from '../contract.ts';
import { getItemRecord, getNestedRecord, getSeriesItem } from '../data/items.ts';

interface Levels {
  readonly nested: NestedItem | undefined;
  readonly item: ChartItem | undefined;
  readonly series: ChartSeries | undefined;
  readonly defaults: ChartStyleDefaults;
}

/** Returns all options that can style an item. If several of them set the same property, the innermost ones apply. */
export function levelsOf(chart: ChartView, series: number, group = -1, item?: number): Levels {
  return {
    nested: getNestedRecord(chart, series, group, item),
    item: getItemRecord(chart, series, group),
    series: getSeriesItem(chart, series),
    defaults: getStyleDefaults(chart),
  };
}

export const getStyleDefaults = (chart: ChartView): ChartStyleDefaults => chart.getOptions().styleDefaults ?? {};

/** Returns undefined for "auto", which leaves the choice to the next level. */
export function unlessAuto<Value>(value: Value | 'auto' | null | undefined): Value | undefined {
  return value === 'auto' || value === null ? undefined : value;
}

/** Returns the entry at an index. After the last entry, the list starts again. */
export function entryAt<Value>(ramp: readonly Value[] | undefined, index: number): Value | undefined {
  return ramp && ramp.length > 0 ? ramp[index % ramp.length] : undefined;
}

export function asStyle(style: StyleOption | undefined): CSSStyle | undefined {
  return style === undefined || style instanceof CSSStyle ? style : new CSSStyle(style);
}
