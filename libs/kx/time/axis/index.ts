export { TimeAxis } from './timeAxis.ts';
export type { TimeAxisOptions } from './timeAxisOptions.ts';
export { TimeAxisUtils } from './timeAxisUtils.ts';
