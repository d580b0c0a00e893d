import type { ChartOptions, ChartType } from './chartOptions.ts';

type Chart = { getOptions(): ChartOptions };

const withoutAxes: readonly (ChartType | undefined)[] = ['pie', 'funnel', 'pyramid'];
const withNumericX: readonly (ChartType | undefined)[] = ['scatter', 'bubble'];

export const isType = (chart: Chart, type: ChartType) => chart.getOptions().type === type;
export const isPie = (chart: Chart) => isType(chart, 'pie');
export const isFunnel = (chart: Chart) => isType(chart, 'funnel');
export const isPyramid = (chart: Chart) => isType(chart, 'pyramid');
export const isBubble = (chart: Chart) => isType(chart, 'bubble');
export const isStock = (chart: Chart) => isType(chart, 'stock');
export const isBoxPlot = (chart: Chart) => isType(chart, 'boxPlot');
export const isBar = (chart: Chart) => isType(chart, 'bar');
export const isCombo = (chart: Chart) => isType(chart, 'combo');

export const hasAxes = (chart: Chart) => !withoutAxes.includes(chart.getOptions().type);
export const isScatterBubble = (chart: Chart) => withNumericX.includes(chart.getOptions().type);
/** True for charts over groups or points in time: bar, line, area, combo ("BLAC") and similar ones. */
export const isBLAC = (chart: Chart) => hasAxes(chart) && !isScatterBubble(chart);
export const isPolar = (chart: Chart) => chart.getOptions().coordinateSystem === 'polar' && hasAxes(chart);
/** True if the groups are arranged from top to bottom. */
export const isHorizontal = (chart: Chart) =>
  chart.getOptions().orientation === 'horizontal' && isBLAC(chart) && !isPolar(chart) && !isStock(chart);

/** True for the chart inside a spark chart. */
export const isSpark = (chart: Chart) => chart.getOptions()._isSpark === true;
/** True for the small overview chart below a scrolling chart. */
export const isOverview = (chart: Chart) => chart.getOptions()._isOverview === true;
