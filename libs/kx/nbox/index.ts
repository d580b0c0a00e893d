export { NBox } from './nbox.ts';
export { NBoxAutomation } from './nboxAutomation.ts';
export type { NBoxCellOptions, NBoxNodeOptions, NBoxOptions } from './nboxOptions.ts';
