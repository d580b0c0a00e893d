/*
 * Draws the area series of a chart, separately for each value axis, with its own baseline and
 * stacks. For each series, the points are filtered, the outline is built upon the previous one of
 * its stack, and the area is added to a clipped group. Lines and markers follow either after each
 * area or, in a stacked chart, after all of them. Markers are added outside the clipped groups.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { Chart } from '../chart.ts';
import type { LineType } from '../chartOptions.ts';
import { isPolar } from '../chartTypes.ts';
import { getGroup, getGroupCount, isMixedFrequency } from '../data/items.ts';
import { isAssignedToY2, isRangeSeries, isSeriesNegative } from '../data/series.ts';
import { getStackCategory, isStacked } from '../data/stacks.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { getAreaFill } from '../shapes/fills.ts';
import { ChartLineArea } from '../shapes/lineArea.ts';
import type { ChartCoord } from '../shapes/linePoints.ts';
import { getBorderColor, getBorderWidth } from '../style/colors.ts';
import { getAreaClassName, getAreaStyle, getLineType } from '../style/lines.ts';
import { createClippedGroup } from './clippedGroup.ts';
import { renderLinesForSeries } from './lines.ts';
import { renderMarkersForSeries } from './markers.ts';
import { filterPoints } from './pointFilter.ts';
import { getSeriesOf } from './series.ts';
import { getCoordsForSeries, stackOutline } from './seriesCoords.ts';

/**
 * The line type is kept with the points because the next area of the stack needs both to trace
 * this outline as its lower edge.
 */
interface Outline {
  readonly coords: readonly ChartCoord[];
  readonly lineType: LineType;
}

/**
 * Builds the outlines of areas. Each starts from the previous outline of its stack that grows in the same direction.
 */
class AreaStacks {
  readonly #chart: Chart;
  readonly #baseline: readonly ChartCoord[];
  /**
   * The topmost outline so far, by direction and stack category.
   */
  readonly #lastOutlines = new Map<string, Outline>();

  constructor(chart: Chart, baseline: number) {
    this.#chart = chart;
    // A flat outline with one point for each group, on which the first area of a stack is built.
    this.#baseline = [...Array(getGroupCount(chart)).keys()].map((groupIndex) => ({
      x: undefined,
      y1: baseline,
      y2: baseline,
      groupIndex,
      group: getGroup(chart, groupIndex),
      filtered: true,
    }));
  }

  /**
   * Returns the upper and the lower edge of an area. Calls have to follow the stacking order,
   * since each outline becomes the base of the next one in its stack.
   */
  add(series: number): readonly [outline: Outline, base: Outline] {
    const chart = this.#chart;
    const lineType = getLineType(chart, series);
    // A range brings its own lower edge, so it neither rests on a stack nor becomes the base of
    // another area.
    if (isRangeSeries(chart, series)) {
      const [high, low] = [getCoordsForSeries(chart, series, 'high'), getCoordsForSeries(chart, series, 'low')];
      return [
        { coords: high, lineType },
        { coords: low, lineType },
      ];
    }
    // Negative and positive series of the same category get different keys, so they grow away from
    // the baseline independently.
    const stack = `${isSeriesNegative(chart, series)}/${getStackCategory(chart, series)}`;
    // For the first area of a stack, the returned base has no points. The outline is then
    // calculated from the flat baseline, whose coordinate `createArea` passes to the shape
    // separately.
    const base = this.#lastOutlines.get(stack) ?? { coords: [], lineType };
    const coords = getCoordsForSeries(chart, series, 'value');
    // With mixed frequencies, a series may lack some groups. Points without an x are left out
    // before stacking.
    const seriesCoords = isMixedFrequency(chart) ? coords.filter(({ x }) => x !== undefined) : coords;
    const baseCoords = base.coords.length > 0 ? base.coords : this.#baseline;
    const outline = { coords: stackOutline(baseCoords, seriesCoords, isPolar(chart)), lineType };
    this.#lastOutlines.set(stack, outline);
    return [outline, base];
  }
}

function createArea(
  chart: Chart,
  series: number,
  space: Rectangle,
  baseline: number,
  stacks: AreaStacks,
): ChartLineArea {
  const [outline, base] = stacks.add(series);
  const borderColor = getBorderColor(chart, series);
  return new ChartLineArea(chart, outline.coords, {
    space,
    baseline,
    lineType: outline.lineType,
    base: base.coords,
    baseLineType: base.lineType,
    fill: getAreaFill(chart, series),
    stroke: borderColor ? new Stroke(borderColor, 1, getBorderWidth(chart, series)) : undefined,
    className: getAreaClassName(chart, series),
    style: getAreaStyle(chart, series),
  });
}

/**
 * Draws the areas of one value axis. Their fills are translucent, so each needs a line on top to make its values
 * readable.
 */
function renderAreasForAxis(
  chart: Chart,
  container: Container,
  seriesIndices: readonly number[],
  baseline: number,
  space: Rectangle,
): void {
  const stacks = new AreaStacks(chart, baseline);
  const stacked = isStacked(chart);
  // An area with a border color already has a stroke, so it gets no additional line.
  const hasLine = (series: number) => getLineType(chart, series) !== 'none' && !getBorderColor(chart, series);
  let clippedGroup = createClippedGroup(chart, container, space);
  for (const series of seriesIndices) {
    filterPoints(chart, series, space);
    if (getLineType(chart, series) !== 'none') {
      const area = createArea(chart, series, space, baseline, stacks);
      clippedGroup.addChild(area);
      ChartObjPeer.associate(area, chart, series);
    }
    // In a stacked chart, lines and markers wait until all areas are there. Otherwise the areas of
    // later series could cover them.
    if (stacked) continue;
    if (hasLine(series)) renderLinesForSeries(chart, clippedGroup, series, space);
    renderMarkersForSeries(chart, container, series, space);
    // A new group for the next series, created after the markers of this one, so that series are
    // layered as a whole: the next area lies above these markers, not below them.
    clippedGroup = createClippedGroup(chart, container, space);
  }
  if (!stacked) return;
  for (const series of seriesIndices) if (hasLine(series)) renderLinesForSeries(chart, clippedGroup, series, space);
  for (const series of seriesIndices) renderMarkersForSeries(chart, container, series, space);
}

export function renderAreas(chart: Chart, container: Container, space: Rectangle, type: 'area' | 'lineWithArea'): void {
  const all = getSeriesOf(chart, type);
  for (const isY2 of [false, true]) {
    const axisSeries = all.filter((series) => isAssignedToY2(chart, series) === isY2);
    const baseline = (isY2 ? chart.y2Axis : chart.yAxis)?.getBaselineCoord();
    // An axis without series is skipped, and so is one that's missing or has no baseline, because
    // areas can't be closed without it.
    if (axisSeries.length > 0 && baseline !== undefined)
      renderAreasForAxis(chart, container, axisSeries, baseline, space);
  }
}
