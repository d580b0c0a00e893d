import type { Chart } from '../chart.ts';

/** After a change of the plot area. */
export function positionDragButtons(_chart: Chart): void {}
