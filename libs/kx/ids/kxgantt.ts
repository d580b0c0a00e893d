export { KxGantt, type KxGanttElement } from '../time/gantt/elements/kxGantt.ts';
