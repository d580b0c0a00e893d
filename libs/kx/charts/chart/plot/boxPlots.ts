/*
 * Draws a box-and-whisker shape for each rendered item of the box plot series, plus markers for
 * its outliers. renderBoxPlots picks the series and groups; renderBoxPlot looks up the item, has
 * getValues turn its five values into axis coordinates, and adds the shape to the container. The
 * shape is then linked to its series and group through ChartObjPeer, and the outlier markers
 * follow in the same container.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { Chart } from '../chart.ts';
import type { ChartItem } from '../chartOptions.ts';
import type { ChartAxisView } from '../contract.ts';
import { getItemRecord, getXVal, toNumber } from '../data/items.ts';
import { isDataItemRendered } from '../data/series.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { convertAxisCoord, getValueAxis } from '../plotCoords.ts';
import { type BoxPlotValues, ChartBoxAndWhisker } from '../shapes/boxAndWhisker.ts';
import { getBarWidth } from '../style/bars.ts';
import { getBoxPlotStyleOptions } from '../style/boxPlots.ts';
import { isSelectable } from '../style/colors.ts';
import { getOffsetInGroup } from './bars.ts';
import { getMarkerInfo } from './markerInfo.ts';
import { addMarkers } from './markers.ts';
import { getSeriesOf } from './series.ts';
import { getViewportGroups } from './viewportGroups.ts';

/** Undefined if one of the values is missing. */
function getValues(item: ChartItem, axis: ChartAxisView): BoxPlotValues | undefined {
  const coordOf = (value: number | null | undefined) => axis.getBoundedCoordAt(toNumber(value));
  const [low, q1, q2] = [coordOf(item.low), coordOf(item.q1), coordOf(item.q2)];
  const [q3, high] = [coordOf(item.q3), coordOf(item.high)];
  // 0 is a valid coordinate, so the checks compare with undefined instead of testing for falsy
  // values.
  if (low === undefined || q1 === undefined || q2 === undefined) return undefined;
  return q3 === undefined || high === undefined ? undefined : { low, q1, q2, q3, high };
}

function renderBoxPlot(chart: Chart, container: Container, series: number, group: number, space: Rectangle): void {
  const axis = getValueAxis(chart, series);
  const item = getItemRecord(chart, series, group);
  const center = chart.xAxis?.getUnboundedCoordAt(getXVal(chart, series, group));
  const values = item && axis && getValues(item, axis);
  // An item with an incomplete set of values is skipped together with its outliers.
  if (!values || center === undefined) return;
  const x = center + getOffsetInGroup(chart, series, group);
  const look = getBoxPlotStyleOptions(chart, series, group);
  const box = new ChartBoxAndWhisker(chart, x, getBarWidth(chart, series, group), values, look);
  if (isSelectable(chart, series, group)) box.setCursor(SelectionEffectUtils.getSelectingCursor());
  container.addChild(box);
  ChartObjPeer.associate(box, chart, series, group, undefined, convertAxisCoord(chart, x, values.q2, space));
  // An outlier without marker info becomes an empty array, which flatMap drops, so addMarkers gets
  // no gaps.
  const outliers = (item.items ?? []).flatMap(
    (_, itemIndex) => getMarkerInfo(chart, series, group, itemIndex, space) ?? [],
  );
  // Gives the outliers the same shift as their box. With a center of 100 and a box at 112, the 12
  // is converted to an x and y part, and both are added to the marker positions.
  const offset = convertAxisCoord(chart, x - center, 0, space);
  addMarkers(
    chart,
    container,
    outliers.map((info) => ({ ...info, x: info.x + offset.x, y: info.y + offset.y })),
  );
}

export function renderBoxPlots(chart: Chart, container: Container, space: Rectangle): void {
  for (const series of getSeriesOf(chart, 'boxPlot')) {
    for (const group of getViewportGroups(chart)) {
      if (isDataItemRendered(chart, series, group)) renderBoxPlot(chart, container, series, group, space);
    }
  }
}
