/*
 * Decides between a pie and a placeholder: the constructor already creates the slices, so they are
 * counted before the pie is attached, made the chart's plot area and rendered.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Chart } from '../chart.ts';
import { renderEmptyText } from '../renderer/emptyText.ts';
import { PieChart } from './pieChart.ts';

/** Draws a pie, or a text if it has no slices. */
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
