import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Chart } from '../chart.ts';
import { renderEmptyText } from '../renderer/emptyText.ts';
import { PieChart } from './pieChart.ts';

/** A pie without any slice is none, and the chart says so. */
export function renderPie(chart: Chart, container: Container, space: Rectangle): void {
  const pie = new PieChart(chart, space);
  if (pie.__getSlices().length === 0) {
    renderEmptyText(chart, container, space);
    return;
  }
  container.addChild(pie);
  chart.setPlotArea(pie);
  pie.render();
}
