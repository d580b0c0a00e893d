import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { ChartView } from '../contract.ts';

export { createClippedGroup } from './clippedGroup.ts';
export { FILTER_THRESHOLD_SCATTER_BUBBLE } from './scatterFilter.ts';

/** What the drawing of the plot area leaves with the chart. */
export interface PlotChart extends ChartView {
  /** Holds the areas, which lie under the grid. */
  __setAreaContainer(container: Container): void;
}

/** Draws the inside of every chart that has axes: its ground, its grid and its series. */
export function renderPlotArea(_chart: PlotChart, _container: Container, _space: Rectangle): void {}
