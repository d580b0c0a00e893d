export { Gantt } from './gantt.ts';
export type * from './ganttOptions.ts';
