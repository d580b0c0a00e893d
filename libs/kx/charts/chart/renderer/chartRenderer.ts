/*
 * Lays out and draws a chart from the outside in, by passing one mutable rectangle from part to
 * part. Titles, legend, scrollbars and axes come in that order, and what remains is the plot area.
 * Copies of the rectangle are stored on the chart before and after the axes. A change of the
 * visible range starts again from the first copy, so titles and legend keep their place and only
 * the inner parts are built anew. Since the rectangle changes at each step, the order of the calls
 * is part of the layout.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { SimpleObjPeer } from '../../../plx/input/simpleObjPeer.ts';
import { Container } from '../../../plx/scene/container.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Chart } from '../chart.ts';
import { ChartDefaults } from '../chartDefaults.ts';
import { hasAxes, isFunnel, isOverview, isPie, isPyramid, isSpark } from '../chartTypes.ts';
import { hasInvalidData } from '../data/items.ts';
import { getHighlightedCategories } from '../data/series.ts';
import { renderFunnel, renderPyramid } from '../funnel/index.ts';
import { addPlotAreaDnDBackground } from '../interaction/eventUtils.ts';
import { render as renderAxes } from '../layout/axisLayout.ts';
import { renderPie } from '../pie/renderPie.ts';
import { renderPlotArea as renderPlotAreaOfAxes } from '../plot/plotArea.ts';
import { renderChartLegend } from './chartLegend.ts';
import { positionDragButtons, renderDragButtons } from './dragButtons.ts';
import { renderEmptyText } from './emptyText.ts';
import { _setEventHandlers } from './pointerHandlers.ts';
import { renderScrollbars, reserveScrollbars } from './scrollbars.ts';
import { alignToPlotArea, renderTitles } from './titles.ts';

export { renderDataCursor } from './dataCursor.ts';
export { _setEventHandlers, positionDragButtons };

/** Draws the whole chart. Each part takes its room from `space`, and the plot area gets the rest. */
export function render(chart: Chart, container: Container, space: Rectangle): void {
  clearParts(chart);
  renderBackground(chart, container, space);
  if (hasInvalidData(chart)) {
    chart.getEventManager()?.clearGestureHandlers();
    renderEmptyText(chart, container, space);
    return;
  }
  const options = chart.getOptions();
  // Taken before the outer gaps are cut off, so the range covers the full width of the chart.
  if (!isOverview(chart)) {
    options._minOverflowCoord = space.x;
    options._maxOverflowCoord = space.x + space.w;
  }
  addOuterGaps(chart, space);
  // Keeps the room as it was before the titles, the legend and the axes, because the titles are
  // aligned only after the plot area is known.
  const titleSpace = space.clone();
  const titles = renderTitles(chart, container, space);
  adjustSpace(space);
  const legend = renderChartLegend(chart, container, space);
  adjustSpace(space);
  const scrollbars = reserveScrollbars(chart, container, space);
  adjustSpace(space);
  // Must be a copy, because `renderAxes` goes on to shrink `space`, and `rerenderAxisAndPlotArea`
  // needs the room including the axes.
  chart.__setAxisSpace(space.clone());
  if (hasAxes(chart)) renderAxes(chart, container, space);
  adjustSpace(space);
  // Has to wait for the axes, as only now `space` has the vertical position and height of the plot
  // area.
  legend?.alignTo(space);
  chart.__setPlotAreaSpace(space.clone());

  _setEventHandlers(chart);
  renderScrollbars(chart, scrollbars);
  // Must run before `renderPlotArea`, which sets the width and height of `space` to 0.
  alignToPlotArea(titles, titleSpace, space);
  renderPlotArea(chart, container, space);
  renderDragButtons(chart);
}

/**
 * Redraws only the axes and the plot area after a change of the visible range. Keeps selection, highlighting and
 * keyboard focus.
 */
export function rerenderAxisAndPlotArea(chart: Chart, container: Container): void {
  if (hasInvalidData(chart)) return;
  // Works on a copy, so that the stored space stays complete for the next change of the range.
  const space = chart.__getAxisSpace().clone();
  const selection = chart.getSelectionHandler();
  // Selection, focus and highlighting are read before the clean-up and applied again after the new
  // plot area exists.
  const selectedIds = selection?.getSelectedIds() ?? [];
  const focus = chart.__cacheChartFocus();
  const highlighted = getHighlightedCategories(chart);
  const hasNoEffects = selectedIds.length === 0 && highlighted.length === 0 && !focus.chart.isShown;
  // Counts as moving only if there is no selection, highlighting or visible focus to restore.
  chart.isMoving = hasNoEffects && chart.getOptions()._duringZoomAndScroll === true;
  chart.__cleanUpAxisAndPlotArea();
  renderAxes(chart, container, space);
  adjustSpace(space);
  chart.__setPlotAreaSpace(space.clone());
  renderPlotArea(chart, container, space);
  selection?.processInitialSelections(selectedIds, chart.getChartObjPeers());
  chart.getEventManager()?.autoToggleZoomButton();
  positionDragButtons(chart);
  if (highlighted.length > 0) chart.highlight(highlighted);
  chart.__restoreChartFocus(focus);
}

/** Removes the references to the previous render's parts. Axes are kept if they will be replaced. */
function clearParts(chart: Chart): void {
  chart.legend = undefined;
  // A chart that has lost its axes, for example by becoming a pie, or whose data is now invalid,
  // would otherwise keep pointing to the old ones.
  if (hasAxes(chart) && !hasInvalidData(chart)) return;
  chart.xAxis = undefined;
  chart.yAxis = undefined;
  chart.y2Axis = undefined;
}

/**
 * Adds an invisible rectangle that receives pointer events where nothing else does. Must add exactly one node, because
 * the plot area is inserted at index 1.
 */
function renderBackground(chart: Chart, container: Container, { x, y, w, h }: Rectangle): void {
  const background = new Rect(chart.getCtx(), x, y, w, h);
  background.setInvisibleFill();
  container.addChild(background);
}

function addOuterGaps(chart: Chart, space: Rectangle): void {
  if (isOverview(chart) || isSpark(chart)) return;
  const { outerGapWidth, outerGapHeight } = chart.getOptions().layout ?? {};
  const [width, height] = [
    ChartDefaults.getGapWidth(chart, outerGapWidth),
    ChartDefaults.getGapHeight(chart, outerGapHeight),
  ];
  // Each gap is needed on both sides: a width of 8 moves x by 8 and takes 16 from w.
  space.x += width;
  space.w -= 2 * width;
  space.y += height;
  space.h -= 2 * height;
}

/** Rounds the space to whole pixels, which keeps lines sharp. */
function adjustSpace(space: Rectangle): void {
  // The far edges are computed before x and y change. Rounding goes inward, so a part never
  // reaches into its neighbor: x = 10.4 and w = 100.2 end at 110.6, which becomes x = 11, right
  // edge 110 and w = 99.
  const [right, bottom] = [Math.floor(space.x + space.w), Math.floor(space.y + space.h)];
  space.x = Math.ceil(space.x);
  space.y = Math.ceil(space.y);
  space.w = Math.max(0, right - space.x);
  space.h = Math.max(0, bottom - space.y);
}

function renderPlotArea(chart: Chart, container: Container, space: Rectangle): void {
  if (!hasAxes(chart)) addPlotAreaDnDBackground(chart, container, space);
  if (hasAxes(chart)) {
    const plotArea = new Container(chart.getCtx());
    plotArea.setTranslate(space.x, space.y);
    // Inserts the plot area in front of the background, but behind axes, titles and legend.
    container.addChildAt(plotArea, 1);
    chart.setPlotArea(plotArea);
    const peer = new SimpleObjPeer(undefined, undefined, undefined, { type: 'plotArea' });
    chart.getEventManager()?.associate(plotArea, peer);
    // The container is already moved to the plot area's corner, so its content is drawn from 0, 0.
    renderPlotAreaOfAxes(chart, plotArea, new Rectangle(0, 0, space.w, space.h));
  } else if (isPie(chart)) {
    renderPie(chart, container, space);
  } else if (isFunnel(chart)) {
    renderFunnel(chart, container, space.clone());
  } else if (isPyramid(chart)) {
    renderPyramid(chart, container, space.clone());
  }
  // Marks the room as used up. This changes the caller's rectangle, so nothing can be laid out
  // with it afterwards.
  space.w = 0;
  space.h = 0;
}
