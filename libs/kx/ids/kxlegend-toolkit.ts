export { Legend } from '../charts/legend/legend.ts';
export type { LegendItem, LegendOptions, LegendSection } from '../charts/legend/legendOptions.ts';
