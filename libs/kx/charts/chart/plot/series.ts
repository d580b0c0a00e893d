import type { Chart } from '../chart.ts';
import type { SeriesType } from '../chartOptions.ts';
import { getSeriesIndices } from '../data/items.ts';
import { getSeriesType, isSeriesRendered } from '../data/series.ts';

/** Returns the visible series of a type, in order. */
export const getSeriesOf = (chart: Chart, type: SeriesType): readonly number[] =>
  getSeriesIndices(chart).filter((series) => getSeriesType(chart, series) === type && isSeriesRendered(chart, series));
