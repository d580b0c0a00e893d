/*
 * Draws the bars of a chart, either as a shape for each item or, if there are many and the chart
 * isn't polar, through a batch. `renderBars` goes through series and groups, skips items that are
 * filtered, not rendered or without coordinates, and passes the coordinates of the others to one
 * of the two ways. Both use the same bar options, fill and item look, and both store the bounding
 * box under `barDims`. Bars with a shape of their own are also associated with a peer here.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { barDims } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import { isHorizontal, isPolar } from '../chartTypes.ts';
import { getHighVal, getLowVal, getVal, getXVal, isDataItemFiltered } from '../data/items.ts';
import { isAssignedToY2, isDataItemRendered, isRangeSeries } from '../data/series.ts';
import { getCumulativeVal, getStackCategory, isOutermostBar, isStacked } from '../data/stacks.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { getValueAxis } from '../plotCoords.ts';
import { type BarCoords, ChartBar, outlineBar } from '../shapes/bar.ts';
import { getBarFill } from '../shapes/fills.ts';
import { applyCustomStyle } from '../shapes/look.ts';
import { ChartPolarBar } from '../shapes/polarBar.ts';
import { getBarCategoryOffsetMap, getBarSpacing, getBarWidth } from '../style/bars.ts';
import {
  getBorderColor,
  getBorderWidth,
  getColor,
  getSelectedInnerColor,
  getSelectedOuterColor,
  isSelectable,
} from '../style/colors.ts';
import { getMarkerClassName, getMarkerStyle } from '../style/markers.ts';
import { ItemBatch, shouldBatch } from './itemBatch.ts';
import { filterPoints } from './pointFilter.ts';
import { getSeriesOf } from './series.ts';
import { getViewportGroups } from './viewportGroups.ts';

/** Returns the distance from the middle of the group to the middle of the series' bar. */
export function getOffsetInGroup(chart: Chart, series: number, group: number): number {
  const offsets = getBarCategoryOffsetMap(chart, group)[isAssignedToY2(chart, series) ? 'y2' : 'y'];
  // The map holds where a stack begins within the group, so half the bar's width leads to its
  // middle. A start of -20 and a width of 10 give -15, or 15 if mirrored.
  const offset = (offsets.get(getStackCategory(chart, series)) ?? 0) + getBarWidth(chart, series, group) / 2;
  // Only upright bars are mirrored, because their groups run along the reading direction.
  const isMirrored = Agent.isRightToLeft(chart.getCtx()) && !isHorizontal(chart) && !isPolar(chart);
  return isMirrored ? -offset : offset;
}

/**
 * Returns the values between which a bar extends, or undefined if one of them is missing. For a
 * range, these are its low and high values.
 */
function getEnds(chart: Chart, series: number, group: number): readonly [start: number, end: number] | undefined {
  if (isRangeSeries(chart, series)) {
    const [low, high] = [getLowVal(chart, series, group), getHighVal(chart, series, group)];
    return low === undefined || high === undefined ? undefined : [low, high];
  }
  const [value, end] = [getVal(chart, series, group), getCumulativeVal(chart, series, group)];
  // The cumulative value includes the item itself, so subtracting the value gives the start. A
  // value of 3 that brings its stack to 10 extends from 7 to 10, and one of -3 that brings it to
  // -10 from -7 to -10.
  return value === undefined || end === undefined ? undefined : [end - value, end];
}

function getBarCoords(chart: Chart, series: number, group: number): BarCoords | undefined {
  const axis = getValueAxis(chart, series);
  const ends = getEnds(chart, series, group);
  const x = chart.xAxis?.getUnboundedCoordAt(getXVal(chart, series, group));
  // Without an axis, values or a position, there's nothing to draw, and `renderBars` skips the
  // item.
  if (!axis || !ends || x === undefined) return undefined;
  const canStartElsewhere = isStacked(chart) || isRangeSeries(chart, series);
  // Rounding errors can make the sum miss the baseline slightly.
  const startsAtBaseline = !isRangeSeries(chart, series) && Math.abs(ends[0]) < Math.abs(ends[1]) * 1e-9;
  // Bars that are neither stacked nor ranges start at the baseline. A stacked bar from 7 to 10
  // starts at the coordinate of 7, but one from 1e-15 to 10 counts as the first of its stack and
  // starts at the baseline too.
  const baseline = canStartElsewhere && !startsAtBaseline ? axis.getBoundedCoordAt(ends[0]) : axis.getBaselineCoord();
  const end = axis.getBoundedCoordAt(ends[1]);
  if (baseline === undefined || end === undefined) return undefined;
  const middle = x + getOffsetInGroup(chart, series, group);
  const width = getBarWidth(chart, series, group);
  // Thinner bars would be too faint.
  const halfWidth = (isPolar(chart) ? width : Math.max(1, width)) / 2;
  // Each edge is rounded on its own, so bars that share an edge still meet after rounding. Edges
  // at 10.4 and 14.6 become 10 and 15. Polar bars are left unrounded.
  const toPixel = getBarSpacing(chart) === 'pixel' && !isPolar(chart) ? Math.round : (coord: number) => coord;
  return { baseline, end, x1: toPixel(middle - halfWidth), x2: toPixel(middle + halfWidth) };
}

/**
 * Shared by single and batched bars, so that both get the same outline. In a stack, only the
 * outermost bar has a free end.
 */
const getBarOptions = (chart: Chart, series: number, group: number) => ({
  axisCoord: getValueAxis(chart, series)?.getBaselineCoord() ?? 0,
  hasFreeEnd: !isStacked(chart) || isOutermostBar(chart, series, group),
  isRange: isRangeSeries(chart, series),
});

function createBar(chart: Chart, series: number, group: number, coords: BarCoords, space: Rectangle) {
  const options = getBarOptions(chart, series, group);
  const { baseline, end, x1, x2 } = coords;
  if (isPolar(chart)) return new ChartPolarBar(chart, options.axisCoord, baseline, end, x1, x2, space);
  return new ChartBar(chart, coords, options);
}

function batchBar(chart: Chart, batch: ItemBatch, series: number, group: number, coords: BarCoords): void {
  const [outline, box] = outlineBar(chart, coords, getBarOptions(chart, series, group));
  // Everything by which the batch can tell bars of different appearance apart. The callback below
  // paints a path with the values of this one item, so a property that varies between items has to
  // be reflected here.
  const look = [
    series,
    getColor(chart, series, group),
    getBorderColor(chart, series, group),
    getMarkerClassName(chart, series, group),
  ];
  batch.add(outline, look, (path) => {
    path.setFill(getBarFill(chart, series, group, Math.abs(coords.x2 - coords.x1)));
    paintItem(chart, path, series, group);
  });
  // A batched bar has no shape to ask for its box, so the box from `outlineBar` is stored in the
  // place where `renderBars` puts that of a single bar.
  chart.getOptionsCache().putToCachedMap2D(barDims, series, group, box);
}

/** Sets the look that all shapes of single items have in common. */
export function paintItem(chart: Chart, shape: Shape, series: number, group: number): void {
  const borderColor = getBorderColor(chart, series, group);
  // Without a border color, no stroke is set, whatever the border width is.
  if (borderColor) shape.setStroke(new Stroke(borderColor, 1, getBorderWidth(chart, series, group)));
  applyCustomStyle(shape, getMarkerClassName(chart, series, group), getMarkerStyle(chart, series, group));
  if (isSelectable(chart, series, group)) shape.setSelectable(true);
}

export function renderBars(chart: Chart, container: Container, space: Rectangle): void {
  const batch = new ItemBatch(chart, container);
  const barSeries = getSeriesOf(chart, 'bar');
  const groups = getViewportGroups(chart);
  // The estimate counts each combination of series and visible group, including items skipped
  // later: 10 series and 200 groups count as 2000 even if half of the values are missing.
  const isBatched = !isPolar(chart) && shouldBatch(chart, barSeries.length * groups.length);
  for (const series of barSeries) {
    filterPoints(chart, series, space);
    for (const group of groups) {
      if (!isDataItemRendered(chart, series, group) || isDataItemFiltered(chart, series, group)) continue;
      const coords = getBarCoords(chart, series, group);
      if (!coords) continue;
      if (isBatched) {
        batchBar(chart, batch, series, group, coords);
        continue;
      }
      const bar = createBar(chart, series, group, coords, space);
      bar.setFill(getBarFill(chart, series, group, Math.abs(coords.x2 - coords.x1)));
      bar.setFrameColors(getColor(chart, series, group), getSelectedInnerColor(chart), getSelectedOuterColor(chart));
      paintItem(chart, bar, series, group);
      container.addChild(bar);
      // Measured once for two uses: the cache entry and the point that shows the value.
      const box = bar.getBoundingBox();
      chart.getOptionsCache().putToCachedMap2D(barDims, series, group, box);
      ChartObjPeer.associate(bar, chart, series, group, undefined, getValuePoint(coords, box, chart));
    }
  }
  // Called once after all series, and also if no bar was batched.
  batch.end();
}

/** Returns the point of the bar that shows its value. */
function getValuePoint({ end }: BarCoords, box: Rectangle, chart: Chart) {
  const center = box.getCenter();
  if (isPolar(chart)) return center;
  return isHorizontal(chart) ? { x: end, y: center.y } : { x: center.x, y: end };
}
