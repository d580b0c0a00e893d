import { PolygonUtils } from '../../../plx/geom/polygonUtils.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { ClipPath } from '../../../plx/scene/clipPath.ts';
import { Container } from '../../../plx/scene/container.ts';
import { isHorizontal, isPolar, isSpark } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount } from '../data/items.ts';
import { hasBarSeries, hasLineSeries, hasLineWithAreaSeries } from '../data/series.ts';
import { getLineWidth } from '../style/lines.ts';
import { getMarkerSize } from '../style/markers.ts';
import { isGridPolygonal } from './grid.ts';

/** Width of the frame around a selected bar, which can end at the edge. */
const FRAME_WIDTH = 2;

/** Half of a line's width is outside its points, so a line along an edge needs extra room. */
function getRoomForLines(chart: ChartView): number {
  if (isSpark(chart) || !(hasLineSeries(chart) || hasLineWithAreaSeries(chart))) return 0;
  const half = getLineWidth(chart) / 2;
  const isNear = (one: number | undefined, other: number | undefined) =>
    one !== undefined && other !== undefined && one - other <= half;
  const touchesEdge = [chart.yAxis, chart.y2Axis].some(
    (axis) =>
      axis &&
      (isNear(axis.getCoordAt(axis.getDataMax()), axis.getCoordAt(axis.getGlobalMax())) ||
        isNear(axis.getCoordAt(axis.getGlobalMin()), axis.getCoordAt(axis.getDataMin()))),
  );
  return touchesEdge ? Math.ceil(half) : 0;
}

/** Creates a group that clips shapes at the edge of the plot area. */
export function createClippedGroup(chart: ChartView, container: Container, { x, y, w, h }: Rectangle): Container {
  const group = new Container(chart.getCtx());
  container.addChild(group);
  const clip = new ClipPath();
  if (isPolar(chart)) {
    const [cx, cy, radius] = [x + w / 2, y + h / 2, chart.getRadius()];
    if (isGridPolygonal(chart)) {
      clip.addPolygon(PolygonUtils.getRegularPolygonPoints(cx, cy, getGroupCount(chart), radius, 0));
    } else {
      clip.addCircle(cx, cy, radius);
    }
  } else if (isSpark(chart)) {
    // Leaves room for the markers at the ends of a spark chart, which is slightly smaller than its widget.
    const margin = Math.ceil(getMarkerSize(chart, 0) / 2);
    clip.addRect(x - margin, y - margin, w + 2 * margin, h + 2 * margin);
  } else {
    const margin = Math.max(getRoomForLines(chart), hasBarSeries(chart) ? FRAME_WIDTH : 0);
    if (isHorizontal(chart)) clip.addRect(x - margin, y, w + 2 * margin, h);
    else clip.addRect(x, y - margin, w, h + 2 * margin);
  }
  group.setClipPath(clip);
  return group;
}
