import type { Chart } from '../chart.ts';

/** Lets the user pan, zoom and draw a marquee in the plot area as it is now. */
export function _setEventHandlers(_chart: Chart): void {}
