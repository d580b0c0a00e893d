export { PictoChart } from '../charts/picto/pictoChart.ts';
export type { PictoChartItemOptions, PictoChartOptions } from '../charts/picto/pictoChartOptions.ts';
