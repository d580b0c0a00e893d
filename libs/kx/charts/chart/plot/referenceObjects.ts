/*
 * Draws reference lines and areas that belong to an axis. Objects on the x axis become a line or a
 * polygon across the plot, while those on a value axis become a line area that runs along the x
 * axis and may change from group to group. `renderReferenceObjects` is called once for each
 * location, picks the matching objects, has a shape created for each, and then styles it, adds it
 * and connects it to events. Positions are computed in axis coordinates; for the x axis they are
 * converted here, for value axes `ChartLineArea` gets them as they are.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { Polygon } from '../../../plx/shapes/polygon.ts';
import { Polyline } from '../../../plx/shapes/polyline.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import type { ReferenceObject } from '../../axis/axisOptions.ts';
import type { Chart } from '../chart.ts';
import type { LineType } from '../chartOptions.ts';
import { isHorizontal, isPolar } from '../chartTypes.ts';
import type { ChartAxisView } from '../contract.ts';
import { getGroup } from '../data/items.ts';
import {
  type AxisName,
  getAxisRefObjs,
  getRefObjColor,
  getRefObjLineWidth,
  getRefObjLocation,
  getRefObjType,
  getRefObjXVal,
  isRefObjRendered,
} from '../data/referenceObjects.ts';
import { ChartRefObjPeer } from '../interaction/chartRefObjPeer.ts';
import { convertAxisCoord } from '../plotCoords.ts';
import { ChartLineArea } from '../shapes/lineArea.ts';
import type { ChartCoord } from '../shapes/linePoints.ts';
import { applyCustomStyle } from '../shapes/look.ts';
import { asStyle } from '../style/levels.ts';

/**
 * These are also the property names that are read from a reference object or from one of its
 * items.
 */
type End = 'value' | 'low' | 'high';

const AREA_ALPHA = 0.16;
/**
 * The names serve as keys of the chart, and their order is the drawing order within one location.
 */
const axisNames: readonly AxisName[] = ['xAxis', 'yAxis', 'y2Axis'];
const lineTypes: readonly LineType[] = [
  'straight',
  'curved',
  'stepped',
  'centeredStepped',
  'segmented',
  'centeredSegmented',
];

/**
 * Counts objects of either location, rendered or not, so a true result does not mean that a given
 * pass draws something.
 */
export const hasReferenceObjects = (chart: Chart) => axisNames.some((axis) => getAxisRefObjs(chart, axis).length > 0);

/**
 * An undefined `y` makes the whole point a gap, which is marked by an undefined `x`. The zeros are
 * then just placeholders.
 */
const coordOf = (x: number | undefined, y: number | undefined, groupIndex: number, group: unknown): ChartCoord => ({
  x: y === undefined ? undefined : x,
  y1: y ?? 0,
  y2: y ?? 0,
  groupIndex,
  group,
  filtered: false,
});

/** Returns a line at a constant value. In a polar chart it has enough points to look round. */
function getConstantCoords(chart: Chart, y: number | undefined): readonly ChartCoord[] {
  // A polar line has a point every 5 degrees, 72 in all. The point at 360 degrees is left out
  // because it would repeat the first. Otherwise two points suffice: an axis of 300 px gives x = 0
  // and x = 300.
  const [length, steps] = isPolar(chart) ? [2 * Math.PI, 72] : [chart.xAxis?.getLength() ?? 0, 1];
  const count = isPolar(chart) ? steps : steps + 1;
  return Array.from({ length: count }, (_, index) => coordOf((length * index) / steps, y, index, index));
}

/** A reference object with different values for each group has `items`. */
function getCoords(chart: Chart, axis: ChartAxisView, refObj: ReferenceObject, end: End): readonly ChartCoord[] {
  const { items } = refObj;
  // Only constant ranges are extended to the end of the axis. With `items`, a missing `low` or
  // `high` is passed on as it is.
  if (!items) return getConstantCoords(chart, axis.getUnboundedCoordAt(refObj[end] ?? getOpenEnd(axis, end)));
  return items.map((item, index) => {
    const x = chart.xAxis?.getUnboundedCoordAt(getRefObjXVal(chart, refObj, index));
    return coordOf(x, axis.getUnboundedCoordAt(item[end]), index, getGroup(chart, index));
  });
}

/** An open range extends to the end of the axis. */
function getOpenEnd(axis: ChartAxisView, end: End): number | undefined {
  // A line has no open end to extend, so a missing value stays undefined.
  if (end === 'value') return undefined;
  return end === 'low' ? axis.getViewportMin() : axis.getViewportMax();
}

/** Marks a place or a range on the x axis, across the whole plot area. */
function createOnXAxis(
  chart: Chart,
  axis: ChartAxisView,
  refObj: ReferenceObject,
  space: Rectangle,
): Shape | undefined {
  const isArea = getRefObjType(refObj) === 'area';
  const values = isArea
    ? [refObj.low ?? getOpenEnd(axis, 'low'), refObj.high ?? getOpenEnd(axis, 'high')]
    : [refObj.value];
  // A line has a single value, so `to` takes over the position of `from`.
  const [from, to = from] = values.map((value) => axis.getUnboundedCoordAt(value));
  if (from === undefined || to === undefined) return undefined;
  // This is the extent across the x axis. In a horizontal chart that axis runs vertically, so the
  // extent is the width of the space; in a polar chart it is the radius.
  const height = isPolar(chart) ? chart.getRadius() : isHorizontal(chart) ? space.w : space.h;
  // The corners go around the area, and the first two both lie at `from`. A line can therefore use
  // just those two: with from = 50 and height = 200, it runs from 50, 0 to 50, 200.
  const corners = [
    [from, 0],
    [from, height],
    [to, height],
    [to, 0],
  ] as const;
  const points = corners.slice(0, isArea ? 4 : 2).flatMap(([x, y]) => {
    const point = convertAxisCoord(chart, x, y, space);
    return [point.x, point.y];
  });
  if (!isArea) {
    const line = new Polyline(chart.getCtx(), points);
    line.setStroke(getStroke(refObj));
    return line;
  }
  const area = new Polygon(chart.getCtx(), points);
  area.setFill(getFill(refObj));
  return area;
}

function getStroke(refObj: ReferenceObject): Stroke {
  // The dash pattern depends on the width too, so both must use the same number.
  const width = getRefObjLineWidth(refObj);
  return new Stroke(getRefObjColor(refObj), 1, width, false, Stroke.getDefaultDashProps(refObj.lineStyle, width));
}

const getFill = (refObj: ReferenceObject) => new SolidFill(ColorUtils.setAlpha(getRefObjColor(refObj), AREA_ALPHA));

/** Marks a value or a range of values, which can be different for each group. */
function createOnValueAxis(
  chart: Chart,
  axis: ChartAxisView,
  refObj: ReferenceObject,
  space: Rectangle,
): ChartLineArea {
  // An unknown or missing line type falls back to a straight line.
  const lineType = lineTypes.find((type) => type === refObj.lineType) ?? 'straight';
  const look = { space, baseline: axis.getBaselineCoord() ?? 0, lineType };
  if (getRefObjType(refObj) === 'line') {
    return new ChartLineArea(chart, getCoords(chart, axis, refObj, 'value'), { ...look, stroke: getStroke(refObj) });
  }
  // The upper edge is the outline and the lower edge its base. Both get the same line type, so
  // that they bend and step alike.
  return new ChartLineArea(chart, getCoords(chart, axis, refObj, 'high'), {
    ...look,
    fill: getFill(refObj),
    base: getCoords(chart, axis, refObj, 'low'),
    baseLineType: lineType,
  });
}

/** Draws the reference objects of the axes, behind the series or in front of them. */
export function renderReferenceObjects(
  chart: Chart,
  container: Container,
  space: Rectangle,
  location: 'back' | 'front',
): void {
  for (const name of axisNames) {
    const axis = chart[name];
    if (!axis) continue;
    for (const [index, refObj] of getAxisRefObjs(chart, name).entries()) {
      if (getRefObjLocation(refObj) !== location || !isRefObjRendered(chart, refObj)) continue;
      const create = name === 'xAxis' ? createOnXAxis : createOnValueAxis;
      const shape = create(chart, axis, refObj, space);
      if (!shape) continue;
      // An empty `className` falls through to `svgClassName`, whereas `style` gives way only when
      // it is null or undefined.
      applyCustomStyle(shape, refObj.className || refObj.svgClassName, asStyle(refObj.style ?? refObj.svgStyle));
      container.addChild(shape);
      // The index counts all objects of the axis, including skipped ones, so it still matches the
      // position in the list from `getAxisRefObjs`.
      const peer = new ChartRefObjPeer(chart, [shape], refObj, index, name);
      chart.getEventManager()?.associate(shape, peer);
    }
  }
}
