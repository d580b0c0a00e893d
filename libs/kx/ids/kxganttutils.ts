export { computeTableColumnHeaderHeight } from '../time/gantt/elements/tableColumnHeaderHeight.ts';
