/*
 * Turns each line series of a chart into line shapes and markers. A first pass filters the points
 * of a series and then, unless its line type is 'none', adds its lines to the clipped container. A
 * second pass hands every line series to the marker code, which draws into the other container.
 * Both passes read their settings from the chart by series index.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { Chart } from '../chart.ts';
import { isSpark } from '../chartTypes.ts';
import { hasBarSeries, isRangeSeries } from '../data/series.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { getValueAxis } from '../plotCoords.ts';
import { ChartLineArea } from '../shapes/lineArea.ts';
import { getBackgroundColor, getColor } from '../style/colors.ts';
import { getClassName, getLineStyle, getLineType, getLineWidth, getStyle } from '../style/lines.ts';
import { renderMarkersForSeries } from './markers.ts';
import { filterPoints } from './pointFilter.ts';
import { getSeriesOf } from './series.ts';
import { getCoordsForSeries, type ValueEnd } from './seriesCoords.ts';

/** Width of the rim on each side of a line that crosses bars, in pixels. */
const RIM = 1.5;

export function renderLinesForSeries(chart: Chart, container: Container, series: number, space: Rectangle): void {
  const width = getLineWidth(chart, series);
  const dashes = Stroke.getDefaultDashProps(getLineStyle(chart, series), width);
  const roundJoins = { lineJoin: 'round' };
  const crossesBars = hasBarSeries(chart) && !isSpark(chart);
  const look = {
    space,
    baseline: getValueAxis(chart, series)?.getBaselineCoord() ?? 0,
    lineType: getLineType(chart, series),
    rim: crossesBars
      ? new Stroke(getBackgroundColor(chart, true), 1, width + 2 * RIM, false, undefined, roundJoins)
      : undefined,
  };
  // A range series has no single value per group, so it's drawn as two separate lines with the
  // same look, both associated with the same series.
  const ends: readonly ValueEnd[] = isRangeSeries(chart, series) ? ['high', 'low'] : ['value'];
  for (const end of ends) {
    const coords = getCoordsForSeries(chart, series, end);
    const line = new ChartLineArea(chart, coords, {
      ...look,
      stroke: new Stroke(getColor(chart, series), 1, width, false, dashes, roundJoins),
      className: getClassName(chart, series),
      style: getStyle(chart, series),
    });
    container.addChild(line);
    ChartObjPeer.associate(line, chart, series);
  }
}

/** Lines are clipped at the edge of the plot area. Markers aren't, so that they are complete at the edge. */
export function renderLines(chart: Chart, container: Container, clipped: Container, space: Rectangle): void {
  const lineSeries = getSeriesOf(chart, 'line');
  for (const series of lineSeries) {
    // This has to come before the coordinates of the series are read. It returns nothing that is
    // used here, so its effect can reach the line only through the chart.
    filterPoints(chart, series, space);
    if (getLineType(chart, series) !== 'none') renderLinesForSeries(chart, clipped, series, space);
  }
  // Markers are also drawn for series without a line, so this loop doesn't check the line type.
  for (const series of lineSeries) renderMarkersForSeries(chart, container, series, space);
}
