import type { Chart } from '../chart.ts';
import type { SeriesType } from '../chartOptions.ts';
import { getSeriesIndices } from '../data/items.ts';
import { getSeriesType, isSeriesRendered } from '../data/series.ts';

/** The series of a type that are on show, in their order. */
export const getSeriesOf = (chart: Chart, type: SeriesType): readonly number[] =>
  getSeriesIndices(chart).filter((series) => getSeriesType(chart, series) === type && isSeriesRendered(chart, series));
