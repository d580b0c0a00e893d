/*
 * Builds the plot area in three passes, background, grid and foreground, whose order is the
 * painting order. The space rectangle and the container are handed through all passes, while
 * clipped groups are created for the parts that need them. Areas are split between the passes:
 * plain ones go behind the grid, those of the type `lineWithArea` in front of it. Reference
 * objects are likewise drawn twice, once for each location. Selection and highlighting are applied
 * at the very end, after the series and labels.
 */
import { PolygonUtils } from '../../../plx/geom/polygonUtils.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Container } from '../../../plx/scene/container.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { Circle } from '../../../plx/shapes/circle.ts';
import { Polygon } from '../../../plx/shapes/polygon.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { plotAreaBackground } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import { isBLAC, isPolar } from '../chartTypes.ts';
import { getGroupCount } from '../data/items.ts';
import { getInitialSelection } from '../data/selection.ts';
import { getHighlightedCategories } from '../data/series.ts';
import { setInitialSelection } from '../interaction/eventUtils.ts';
import { isPlotAreaDraggable } from '../interactionOptions.ts';
import { getBackgroundColor } from '../style/colors.ts';
import { renderAreas } from './areas.ts';
import { renderBars } from './bars.ts';
import { renderBoxPlots } from './boxPlots.ts';
import { renderCandlesticks } from './candlesticks.ts';
import { createClippedGroup } from './clippedGroup.ts';
import { renderDataLabels } from './dataLabels.ts';
import { isGridPolygonal } from './grid.ts';
import { renderAxisLines, renderGrid } from './gridlines.ts';
import { renderLines } from './lines.ts';
import { hasReferenceObjects, renderReferenceObjects } from './referenceObjects.ts';
import { renderScatterBubble } from './scatter.ts';

export { createClippedGroup } from './clippedGroup.ts';
export { FILTER_THRESHOLD_SCATTER_BUBBLE } from './scatterFilter.ts';

/** Creates a shape that covers the plot area. */
function createBackgroundShape(chart: Chart, { x, y, w, h }: Rectangle): Shape {
  const context = chart.getCtx();
  if (!isPolar(chart)) return new Rect(context, x, y, w, h);
  // A polar plot is centered in the space, but its size comes from the radius of the chart. A
  // space of 400 by 300 at the origin gives the center 200, 150.
  const [cx, cy, radius] = [x + w / 2, y + h / 2, chart.getRadius()];
  // A polygonal grid has one corner for each group, so the background has to use the same group
  // count.
  return isGridPolygonal(chart)
    ? new Polygon(context, PolygonUtils.getRegularPolygonPoints(cx, cy, getGroupCount(chart), radius, 0))
    : new Circle(context, cx, cy, radius);
}

/** Draws everything behind the grid. That includes areas, so that gridlines are visible on them. */
function renderBackground(chart: Chart, container: Container, space: Rectangle): void {
  const background = createBackgroundShape(chart, space);
  const color = getBackgroundColor(chart);
  // Even an invisible background must receive pointer events.
  background.setFill(color ? new SolidFill(color) : SolidFill.invisibleFill());
  if (isPlotAreaDraggable(chart)) background.addClassName('kx-draggable');
  container.addChild(background);
  chart.getCache().putToCache(plotAreaBackground, background);

  if (hasReferenceObjects(chart)) {
    // This group is separate from the one for the front, which is created after the series.
    // Sharing one group would put both sets at the same depth.
    renderReferenceObjects(chart, createClippedGroup(chart, container, space), space, 'back');
  }
  // Charts of other types have no areas, so their background ends here.
  if (!isBLAC(chart)) return;
  const areas = new Container(chart.getCtx());
  container.addChild(areas);
  // The chart keeps this container, so later code can reach the areas although they lie below the
  // grid.
  chart.__setAreaContainer(areas);
  renderAreas(chart, areas, space, 'area');
}

function renderBorder(chart: Chart, container: Container, space: Rectangle): void {
  const { borderColor, borderWidth } = chart.getOptions().plotArea ?? {};
  // Only an explicit width of 0 turns the border off. An undefined width still draws one, provided
  // that there is a color.
  if (!borderColor || borderWidth === 0) return;
  const border = createBackgroundShape(chart, space);
  border.setInvisibleFill();
  border.setStroke(new Stroke(borderColor, 1, borderWidth));
  // The border has the shape of the whole plot area and lies above the background. If it took
  // pointer events, it would keep them from the background.
  border.setMouseEnabled(false);
  container.addChild(border);
}

function renderForeground(chart: Chart, container: Container, space: Rectangle): void {
  const clipped = createClippedGroup(chart, container, space);
  renderAxisLines(chart, container, space);
  renderBorder(chart, container, space);
  if (isBLAC(chart)) {
    // These areas are drawn before bars and lines, so they lie behind them but cover the
    // gridlines.
    renderAreas(chart, container, space, 'lineWithArea');
    renderBars(chart, clipped, space);
    renderCandlesticks(chart, clipped);
    renderBoxPlots(chart, clipped, space);
    renderLines(chart, container, clipped, space);
  } else {
    renderScatterBubble(chart, container, clipped, space);
  }
  if (hasReferenceObjects(chart)) {
    renderReferenceObjects(chart, createClippedGroup(chart, container, space), space, 'front');
  }
  renderDataLabels(chart, container, space);
  // The initial selection and the highlighting come after all drawing calls, when the series have
  // been rendered.
  setInitialSelection(chart, getInitialSelection(chart));
  chart.highlight(getHighlightedCategories(chart));
}

/** Draws the plot area of a chart with axes: background, grid and series. */
export function renderPlotArea(chart: Chart, container: Container, space: Rectangle): void {
  renderBackground(chart, container, space);
  renderGrid(chart, container, space);
  renderForeground(chart, container, space);
}
