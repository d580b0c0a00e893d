/*
 * Draws the gridlines of the x, y and y2 axes and the lines of the axes themselves, for cartesian
 * and polar charts. renderGrid decides per axis whether ticks are shown and passes their
 * coordinates to renderGridlines, which gathers ordinary straight lines in one path and draws
 * baselines and polar lines one by one. renderAxisLines reuses renderGridline, since an axis line
 * runs like a gridline of the axis that crosses it. The position of an axis determines the shape:
 * top or bottom gives vertical lines, radial gives rings, tangential gives spokes, and anything
 * else horizontal lines.
 */
import { PathUtils } from '../../../plx/geom/pathUtils.ts';
import { PolygonUtils } from '../../../plx/geom/polygonUtils.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { Circle } from '../../../plx/shapes/circle.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { Polygon } from '../../../plx/shapes/polygon.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import { isPolar, isScatterBubble } from '../chartTypes.ts';
import type { ChartAxisView, ChartView } from '../contract.ts';
import { getGroupCount } from '../data/items.ts';
import { isSplitDualY } from '../data/series.ts';
import { type AxisType, getAxisOptions, isAxisRendered } from '../layout/axisUtils.ts';
import { polarToCartesian } from '../plotCoords.ts';
import { isGridPolygonal } from './grid.ts';

type TickOptions = NonNullable<AxisOptions['majorTick']>;

const axisTypes = ['x', 'y', 'y2'] as const;
const QUARTER_TURN = Math.PI / 2;
/**
 * In radians. Absorbs rounding errors when checking whether a spoke is horizontal or vertical.
 */
const ANGLE_TOLERANCE = 0.001;
/** How much darker the baseline is than other gridlines. */
const BASELINE_SHADE = 0.6;

/**
 * Minimum distance between the outer ends of neighboring lines in a polar chart, in pixels. A thousand of them would
 * hide the values.
 */
const SPOKE_GAP = 8;

/** Whether lines are drawn on whole pixels. They aren't on touch devices with a low pixel density. */
const isHintingAllowed = () => !(Agent.isTouchDevice() && globalThis.devicePixelRatio <= 1);

const axisOf = (chart: ChartView, type: AxisType): ChartAxisView | undefined => chart[`${type}Axis`];
const hasVerticalGridlines = (position: string | undefined) => position === 'top' || position === 'bottom';
const strokeOf = (color: string | undefined, width = 1, style = 'solid') =>
  new Stroke(color, 1, width, false, Stroke.getDefaultDashProps(style, width));

/**
 * By default, value axes have gridlines and group axes don't. A second value axis has none either, because its
 * gridlines would only appear between those of the first.
 */
function areTicksRendered(chart: ChartView, type: AxisType, ticks: TickOptions | undefined, isMajor: boolean): boolean {
  // Hiding the whole axis overrides its tick settings.
  if (getAxisOptions(chart, type).rendered === 'off' || !isAxisRendered(chart, type)) return false;
  const rendered = ticks?.rendered ?? 'auto';
  // An explicit setting skips the defaults below, so minor gridlines or those of a second value
  // axis can be turned on.
  if (rendered !== 'auto') return rendered === 'on';
  if (type === 'y2' && chart.yAxis && !isSplitDualY(chart)) return false;
  return isMajor && (type !== 'x' || isScatterBubble(chart) || isPolar(chart));
}

/** Draws the gridlines, minor ones first. */
export function renderGrid(chart: ChartView, container: Container, space: Rectangle): void {
  // Major lines of all axes are added after the minor ones, so they end up above them.
  for (const isMajor of [false, true]) {
    for (const type of axisTypes) {
      const axis = axisOf(chart, type);
      const options = getAxisOptions(chart, type);
      const ticks = isMajor ? options.majorTick : options.minorTick;
      if (!axis || !areTicksRendered(chart, type, ticks, isMajor)) continue;
      const coords = isMajor ? axis.getMajorTickCoords() : axis.getMinorTickCoords();
      renderGridlines(chart, container, ticks ?? {}, axis.getPosition(), coords, axis.getBaselineCoord(), space);
    }
  }
}

function renderGridlines(
  chart: ChartView,
  container: Container,
  ticks: TickOptions,
  position: string | undefined,
  coords: readonly number[],
  baseline: number | undefined,
  space: Rectangle,
): void {
  const { lineColor, lineWidth = 1, lineStyle, baselineColor = 'inherit', baselineWidth, baselineStyle } = ticks;
  const stroke = strokeOf(lineColor, lineWidth, lineStyle);
  const darkened = lineColor && ColorUtils.getDarker(lineColor, BASELINE_SHADE);
  // The default takes over the color of the other gridlines. With 'auto' the darkened color is
  // used, which is undefined if no line color is set.
  const ownColor = baselineColor === 'auto' ? darkened : baselineColor;
  const baselineStroke = strokeOf(
    ownColor === 'inherit' ? lineColor : ownColor,
    baselineWidth ?? lineWidth,
    baselineStyle ?? lineStyle,
  );

  const isCircular = position === 'radial' || position === 'tangential';
  // Thins out the spokes by keeping every step-th one. With 360 coordinates and a radius of 100, 8
  // * 360 / 628.3 is about 4.6, so the step is 5 and 72 spokes remain, about 8.7 pixels apart at
  // the rim.
  const step =
    position === 'tangential' ? Math.ceil((SPOKE_GAP * coords.length) / (4 * QUARTER_TURN * chart.getRadius())) : 1;
  let path = '';
  for (const [index, coord] of coords.entries()) {
    if (index % step !== 0) continue;
    // The baseline gets its own stroke only if a tick has exactly the same coordinate. An
    // undefined baseline matches none, and all lines look alike.
    if (coord === baseline) {
      renderGridline(chart, container, position, coord, baselineStroke, space);
    } else if (isCircular) {
      renderGridline(chart, container, position, coord, stroke, space);
    } else {
      const { x, y, w, h } = space;
      // Straight lines share one stroke, so they are joined into a single path instead of one
      // shape each.
      path += hasVerticalGridlines(position)
        ? PathUtils.moveTo(coord, y) + PathUtils.verticalLineTo(y + h)
        : PathUtils.moveTo(x, coord) + PathUtils.horizontalLineTo(x + w);
    }
  }
  // The path stays empty when there are no coordinates, when the lines are circular, or when the
  // baseline is the sole line.
  if (path) addLine(container, new Path(chart.getCtx(), path), stroke, true);
}

function addLine(container: Container, shape: Shape, stroke: Stroke, isStraight: boolean): void {
  shape.setStroke(stroke);
  shape.setMouseEnabled(false);
  // Rings and slanted spokes are passed as not straight and don't get pixel hinting.
  if (isStraight && isHintingAllowed()) shape.setPixelHinting(true);
  container.addChild(shape);
}

/**
 * Draws a single line. The meaning of coord depends on the position: a radius for a ring, an angle
 * in radians for a spoke, otherwise an x or y coordinate.
 */
function renderGridline(
  chart: ChartView,
  container: Container,
  position: string | undefined,
  coord: number,
  stroke: Stroke,
  space: Rectangle,
): void {
  const context = chart.getCtx();
  const { x: cx, y: cy } = space.getCenter();
  if (position === 'radial') {
    const ring = isGridPolygonal(chart)
      ? new Polygon(context, PolygonUtils.getRegularPolygonPoints(cx, cy, getGroupCount(chart), coord, 0))
      : new Circle(context, cx, cy, coord);
    ring.setInvisibleFill();
    addLine(container, ring, stroke, false);
  } else if (position === 'tangential') {
    const end = polarToCartesian(chart.getRadius(), coord, space);
    const angleInQuarter = coord % QUARTER_TURN;
    // An angle slightly below a multiple of a quarter turn leaves a remainder near the full
    // quarter, not near 0, so both ends are checked. For 3.1415 the remainder is about 1.5707,
    // which counts as straight.
    const isStraight = angleInQuarter < ANGLE_TOLERANCE || angleInQuarter > QUARTER_TURN - ANGLE_TOLERANCE;
    addLine(container, new Line(context, cx, cy, end.x, end.y), stroke, isStraight);
  } else {
    const { x, y, w, h } = space;
    const line = hasVerticalGridlines(position)
      ? new Line(context, coord, y, coord, y + h)
      : new Line(context, x, coord, x + w, coord);
    addLine(container, line, stroke, true);
  }
}

/**
 * Draws the line of one axis. The counterpart is the axis that crosses it; if either doesn't
 * exist, nothing is drawn, so callers needn't check for a second value axis.
 */
function renderAxisLine(
  chart: ChartView,
  container: Container,
  type: AxisType,
  counterpart: AxisType,
  space: Rectangle,
): void {
  const [axis, crossingAxis] = [axisOf(chart, type), axisOf(chart, counterpart)];
  const { axisLine, rendered } = getAxisOptions(chart, type);
  if (!axis || !crossingAxis || rendered === 'off') return;
  // A chart of groups only needs the line where the values start. A chart of points between two axes needs both lines.
  const isNeeded = type === 'x' || isScatterBubble(chart);
  const isRendered = axisLine?.rendered === undefined ? isNeeded : axisLine.rendered === 'on';
  const position = crossingAxis.getPosition();
  // The x axis line lies where the values start on the crossing axis, which can be inside the plot
  // area. A value axis line lies on its own side: at the right of an area with x 40 and width 300,
  // the coordinate is 340.
  const coord = type === 'x' ? crossingAxis.getBaselineCoord() : getEdge(axis.getPosition(), space);
  if (!isRendered || coord === undefined) return;
  const stroke = strokeOf(axisLine?.lineColor, axisLine?.lineWidth);
  // The x axis line runs like a gridline of the value axis, so it takes that axis's position. In a
  // polar chart this makes it a ring at the baseline.
  renderGridline(chart, container, type === 'x' ? position : perpendicularTo(axis.getPosition()), coord, stroke, space);
}

/**
 * Returns a position whose gridlines run along the given value axis. An axis on the left needs a
 * vertical line, as 'bottom' produces, and a radial axis needs a spoke.
 */
const perpendicularTo = (position: string | undefined) =>
  hasVerticalGridlines(position) ? 'left' : position === 'radial' ? 'tangential' : 'bottom';

/** Returns the coordinate of the side where a value axis is. The radial axis points straight up. */
function getEdge(position: string | undefined, { x, y, w, h }: Rectangle): number {
  // This is an angle, not a pixel coordinate, because the line is drawn as a spoke.
  if (position === 'radial') return 0;
  if (position === 'top') return y;
  if (position === 'bottom') return y + h;
  return position === 'right' ? x + w : x;
}

export function renderAxisLines(chart: ChartView, container: Container, space: Rectangle): void {
  renderAxisLine(chart, container, 'x', 'y', space);
  // If both value axes share the plot area, the baseline of the first one is enough. A split chart
  // has two areas, and a chart without a first value axis has just this baseline.
  if (!chart.yAxis || isSplitDualY(chart)) renderAxisLine(chart, container, 'x', 'y2', space);
  renderAxisLine(chart, container, 'y', 'x', space);
  renderAxisLine(chart, container, 'y2', 'x', space);
}
