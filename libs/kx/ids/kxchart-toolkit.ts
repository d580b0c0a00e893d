export { Chart } from '../charts/chart/chart.ts';
export type { ChartDrillEvent, ChartSelectionEvent, SelectedChartItem } from '../charts/chart/chartEvents.ts';
export type { ChartItem, ChartOptions, ChartSeries, ChartType } from '../charts/chart/chartOptions.ts';
