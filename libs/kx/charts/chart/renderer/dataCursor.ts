import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Chart } from '../chart.ts';

/** Undefined for a chart that has none. */
export function renderDataCursor(_chart: Chart): Displayable | undefined {
  return undefined;
}
