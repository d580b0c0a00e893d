export { KxChart, type KxChartElement } from '../charts/elements/kxChart.ts';
export { KxSparkChart, type KxSparkChartElement } from '../charts/elements/kxSparkChart.ts';
