export { Gantt } from './gantt.ts';
export type * from './options.ts';
