export { KxChart, type KxChartElement } from '../charts/elements/kxChart.ts';
