/*
 * Creates the markers of data points and makes them respond to hovering, selection and touch. For
 * ordinary series, the visible groups are turned into marker infos, and these are split into a
 * hidden and a shown set, each with its own container that carries the common fill or border.
 * Markers then set only what differs from their container. While the chart moves, large sets of
 * shown markers are merged into paths instead of becoming separate shapes. Range series take
 * another route: each group gets one marker that spans its low and high values and is added
 * directly.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Container } from '../../../plx/scene/container.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { ImageMarker } from '../../../plx/shapes/imageMarker.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { drawMarkerOutline } from '../../../plx/shapes/markerOutlines.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { SimpleMarker } from '../../../plx/shapes/simpleMarker.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Chart } from '../chart.ts';
import { isBubble, isScatterBubble } from '../chartTypes.ts';
import type { ChartView, PlotPoint } from '../contract.ts';
import { getHighVal, getLowVal, getXVal, isDataItemFiltered } from '../data/items.ts';
import { isDataItemRendered, isRangeSeries, isSeriesRendered } from '../data/series.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { convertAxisCoord, getValueAxis } from '../plotCoords.ts';
import { ChartMarker } from '../shapes/chartMarker.ts';
import { getMarkerFill } from '../shapes/fills.ts';
import { applyCustomStyle } from '../shapes/look.ts';
import { ChartRangeMarker } from '../shapes/rangeMarker.ts';
import {
  getBorderColor,
  getImageSource,
  getSelectedInnerColor,
  getSelectedOuterColor,
  getUserBorderWidth,
  isSelectable,
} from '../style/colors.ts';
import {
  getDefaultMarkerBorderColor,
  getDefaultMarkerBorderWidth,
  getMarkerBorderColor,
  getMarkerClassName,
  getMarkerColor,
  getMarkerShape,
  getMarkerSize,
  getMarkerStyle,
  isMarkerDisplayed,
  optimizeMarkerFill,
  optimizeMarkerStroke,
} from '../style/markers.ts';
import { getGroupDistance } from './groupDistance.ts';
import { ItemBatch, shouldBatch } from './itemBatch.ts';
import { getMarkerInfo, isHiddenMarkerNeeded, isIsolated, type MarkerInfo } from './markerInfo.ts';
import { getViewportGroups } from './viewportGroups.ts';
import './markers.css';

const MAX_TOUCH_SIZE = 44;
const MIN_TOUCH_SIZE = 16;
/** Touch size in scatter and bubble charts. Larger ones would cover other points, which can be anywhere. */
const SCATTER_TOUCH_SIZE = 24;

/** Returns the size of a fingertip, or less if the items are closer together. */
function getTouchSize(chart: ChartView): number {
  if (isScatterBubble(chart)) return SCATTER_TOUCH_SIZE;
  // The group distance is kept between the two limits: 8 px gives 16, 30 px gives 30 and 100 px
  // gives 44. A chart without an x axis has a distance of 0 and so gets 16.
  return Math.min(MAX_TOUCH_SIZE, Math.max(MIN_TOUCH_SIZE, getGroupDistance(chart)));
}

/** Makes a small marker large enough to touch. */
function addTouchArea(chart: ChartView, shape: Shape, { x, y }: PlotPoint, size: number): void {
  const touchSize = getTouchSize(chart);
  // A marker that already has the touch size needs no extra area.
  if (!Agent.isTouchDevice() || size >= touchSize) return;
  const area = new Rect(chart.getCtx(), x - touchSize / 2, y - touchSize / 2, touchSize, touchSize);
  area.setInvisibleFill();
  // Prevents the area from inheriting the markers' border.
  area.setStroke(new Stroke('none'));
  // As a child of the marker, the area belongs to the same shape, so it needs no association with
  // a data item of its own.
  shape.addChild(area);
}

/** Returns the border that most markers of a chart have. They inherit it from their container. */
function getSharedStroke(chart: Chart): Stroke {
  // No series or item is passed, so these are the values for the chart as a whole. Markers that
  // differ set their own stroke in paintMarker.
  return new Stroke(getMarkerBorderColor(chart), 1, getDefaultMarkerBorderWidth(chart));
}

function createImageMarker(chart: Chart, { seriesIndex, groupIndex, itemIndex, x, y, size }: MarkerInfo) {
  const imageOf = (kind: 'source' | 'sourceSelected' | 'sourceHover' | 'sourceHoverSelected') =>
    getImageSource(chart, seriesIndex, groupIndex, itemIndex, kind);
  const source = imageOf('source');
  // Without a source image, the result is undefined, which makes createMarker fall back to a drawn
  // shape.
  if (!source) return undefined;
  return new ImageMarker(chart.getCtx(), x, y, size, size, {
    source,
    sourceSelected: imageOf('sourceSelected'),
    sourceHover: imageOf('sourceHover'),
    sourceHoverSelected: imageOf('sourceHoverSelected'),
  });
}

/** Sets the look of a marker that is neither hovered nor selected. */
function paintMarker(chart: Chart, marker: Shape, info: MarkerInfo, sharedStroke: Stroke | undefined): void {
  const itemArgs = [chart, info.seriesIndex, info.groupIndex, info.itemIndex] as const;
  marker.setFill(getMarkerFill(...itemArgs));
  // These stay undefined unless the item has its own border settings. The difference matters
  // below, where the defaults fill the gaps and the class names depend on who set the value.
  const [ownColor, ownWidth] = [getBorderColor(...itemArgs), getUserBorderWidth(...itemArgs)];
  const stroke = new Stroke(
    ownColor ?? getDefaultMarkerBorderColor(...itemArgs),
    1,
    ownWidth ?? getDefaultMarkerBorderWidth(...itemArgs),
  );
  // A stroke equal to the inherited one is left out, which keeps the elements small. Without a
  // shared stroke, the marker sets its own whenever there is a border color.
  if (!sharedStroke?.equals(stroke) && stroke.getColor()) marker.setStroke(stroke);
  if (chart.getCtx().getThemeBehavior() === 'fernwick') {
    // The default classes are added only for what the item doesn't set itself: an own color drops
    // the color class, and an own width drops the width class. Bubbles get their class in place of
    // the color class, even with an own color.
    const names = [
      isBubble(chart) ? 'kx-plx-bubble-marker' : ownColor ? '' : 'kx-plx-default-border-color',
      ownWidth === undefined ? 'kx-plx-default-border-width' : '',
    ];
    marker.addClassName(names.join(' '));
  }
  // Custom classes and styles are applied last, on top of the fill, stroke and theme classes set
  // above.
  applyCustomStyle(marker, getMarkerClassName(...itemArgs), getMarkerStyle(...itemArgs));
}

function createVisibleMarker(chart: Chart, info: MarkerInfo, sharedStroke: Stroke | undefined): Shape {
  const { seriesIndex, groupIndex, itemIndex, x, y, size } = info;
  const itemArgs = [chart, seriesIndex, groupIndex, itemIndex] as const;
  const marker = new SimpleMarker(chart.getCtx(), getMarkerShape(...itemArgs), x, y, size, size);
  paintMarker(chart, marker, info, sharedStroke);
  const color = getMarkerColor(...itemArgs);
  const [inner, outer] = [getSelectedInnerColor(chart), getSelectedOuterColor(chart)];
  // In this theme, the hover and selection looks are left to class names. Otherwise, they are set
  // as pairs of strokes, a narrow one in the inner color and a wider one around it.
  if (chart.getCtx().getThemeBehavior() === 'fernwick') {
    marker.setDataColor(color, true);
    // Needed even if nothing can be selected, to show the keyboard focus.
    marker.setFeedbackClassName(isBubble(chart) ? 'kx-plx-selectable' : 'kx-plx-selectable-marker');
  } else {
    marker.setDataColor(color, true);
    // The hover color is derived from the marker's own color, while the color for selection is the
    // same for the whole chart. A selected marker that is hovered combines the selected widths
    // with the hover color.
    const hoverColor = SelectionEffectUtils.getHoverBorderColor(color);
    marker.setHoverStroke(new Stroke(inner, 1, 1), new Stroke(hoverColor, 1, 3.5));
    marker.setSelectedStroke(new Stroke(inner, 1, 1.5), new Stroke(outer, 1, 4.5));
    marker.setSelectedHoverStroke(new Stroke(inner, 1, 1.5), new Stroke(hoverColor, 1, 4.5));
  }
  return marker;
}

function createHiddenMarker(chart: Chart, info: MarkerInfo): Shape {
  const { seriesIndex, groupIndex, itemIndex, x, y, size } = info;
  const itemArgs = [chart, seriesIndex, groupIndex, itemIndex] as const;
  const selectable = isSelectable(chart, seriesIndex, groupIndex);
  const shape = selectable ? getMarkerShape(...itemArgs) : 'square';
  // A marker that can't be selected gets no touch area in createMarker, so on touch devices the
  // square itself takes the touch size.
  const ownSize = !selectable && Agent.isTouchDevice() ? getTouchSize(chart) : size;
  const marker = new ChartMarker(chart.getCtx(), shape, x, y, ownSize, !optimizeMarkerStroke(chart));
  // When fills are optimized, the marker inherits the invisible fill that addMarkers sets on the
  // container of hidden markers. Otherwise, it must set that fill itself.
  if (!optimizeMarkerFill(chart)) marker.setInvisibleFill();
  marker.setDataColor(getMarkerColor(...itemArgs));
  return marker;
}

/** `sharedStroke` is the stroke of the marker's container, which the marker inherits. */
export function createMarker(chart: Chart, info: MarkerInfo, sharedStroke?: Stroke): Shape {
  const { seriesIndex, groupIndex, itemIndex, size, markerDisplayed } = info;
  // An image takes precedence over a shape. Hidden markers don't look for an image at all.
  const marker = markerDisplayed
    ? (createImageMarker(chart, info) ?? createVisibleMarker(chart, info, sharedStroke))
    : createHiddenMarker(chart, info);
  const selectable = isSelectable(chart, seriesIndex, groupIndex);
  if (selectable) marker.setSelectable(true);
  if (markerDisplayed || selectable) addTouchArea(chart, marker, info, size);
  // The info also serves as the position of the data item, because it contains the x and y of the
  // marker's center.
  ChartObjPeer.associate(marker, chart, seriesIndex, groupIndex, itemIndex, info);
  return marker;
}

/**
 * Draws markers with the same look as one path. Images, and shapes that only the browser can measure, are still drawn
 * one by one.
 */
function batchMarkers(
  chart: Chart,
  markerGroup: Container,
  infos: readonly MarkerInfo[],
  sharedStroke: Stroke | undefined,
): void {
  // Batched markers are not associated with data items, unlike those from createMarker, so they
  // can't be found through a ChartObjPeer.
  const batch = new ItemBatch(chart, markerGroup);
  for (const info of infos) {
    const { seriesIndex, groupIndex, itemIndex, x, y, size } = info;
    const itemArgs = [chart, seriesIndex, groupIndex, itemIndex] as const;
    const shape = getMarkerShape(...itemArgs);
    const outline = getImageSource(...itemArgs, 'source') ? undefined : drawMarkerOutline(shape, x, y, size);
    if (outline === undefined) {
      // The pending path has to be added before this marker. Otherwise, markers that come earlier
      // in the list would be drawn on top of it.
      batch.end();
      markerGroup.addChild(createMarker(chart, info, sharedStroke));
      continue;
    }
    // Only neighbors in the list can share a path. Ten red markers, five blue ones and ten more
    // red ones, otherwise alike, become three paths, because merging both red runs would change
    // which markers cover which.
    const look = [
      seriesIndex,
      size,
      shape,
      getMarkerColor(...itemArgs),
      getBorderColor(...itemArgs),
      getMarkerClassName(...itemArgs),
    ];
    // The batch keeps the callback of the first marker in a run, so that marker's info determines
    // the look of the whole path.
    batch.add(outline, look, (path) => paintMarker(chart, path, info, sharedStroke));
  }
  // The last run is still pending after the loop and would be missing without this call.
  batch.end();
}

/** Number of markers per marker-sized cell from which they mostly cover each other. */
const DENSE = 2;

/**
 * Rounds each center to a grid with cells as large as the marker and counts the cells in use. With
 * a size of 10, the x values 14 and 16 fall into columns 1 and 2. Nine markers in four cells are
 * dense, as 9 > 2 * 4, but eight are not.
 */
function areDense(infos: readonly MarkerInfo[]): boolean {
  const cells = new Set(infos.map(({ x, y, size }) => `${Math.round(x / size)},${Math.round(y / size)}`));
  return infos.length > DENSE * cells.size;
}

/** Adds markers in a container that has their common look. */
export function addMarkers(chart: Chart, container: Container, infos: readonly MarkerInfo[]): void {
  // Without a shared stroke, the container gets no border and every shown marker sets its own.
  const stroke = optimizeMarkerStroke(chart) ? getSharedStroke(chart) : undefined;
  // Hidden markers must not inherit a border, and visible ones must not lose theirs.
  for (const isShown of [false, true]) {
    // The hidden set is added first, so shown markers lie above hidden ones. An empty set adds no
    // container.
    const matchingInfos = infos.filter(({ markerDisplayed }) => markerDisplayed === isShown);
    if (matchingInfos.length === 0) continue;
    const markerGroup = new Container(chart.getCtx());
    if (isShown && stroke) markerGroup.setStroke(stroke);
    if (isShown && areDense(matchingInfos)) markerGroup.addClassName('kx-plx-dense-markers');
    if (!isShown) markerGroup.setFill(SolidFill.invisibleFill());
    const sharedStroke = isShown ? stroke : undefined;
    // Hidden markers are always created one by one, even in a moving chart.
    if (isShown && shouldBatch(chart, matchingInfos.length))
      batchMarkers(chart, markerGroup, matchingInfos, sharedStroke);
    else for (const info of matchingInfos) markerGroup.addChild(createMarker(chart, info, sharedStroke));
    container.addChild(markerGroup);
  }
}

/**
 * Returns undefined if the group needs no marker or lacks one of its coordinates.
 */
function createRangeMarker(chart: Chart, series: number, group: number, space: Rectangle): Shape | undefined {
  const axis = getValueAxis(chart, series);
  // One of the two values is enough for a neighbor to count as present.
  const hasRange = (groupIndex: number) =>
    (getLowVal(chart, series, groupIndex) ?? getHighVal(chart, series, groupIndex)) !== undefined;
  const isShown = isMarkerDisplayed(chart, series, group) || isIsolated(chart, group, hasRange);
  if (!isShown && !isHiddenMarkerNeeded(chart, series, group)) return undefined;
  const x = chart.xAxis?.getCoordAt(getXVal(chart, series, group));
  const low = axis?.getUnboundedCoordAt(getLowVal(chart, series, group));
  const high = axis?.getUnboundedCoordAt(getHighVal(chart, series, group));
  if (x === undefined || low === undefined || high === undefined) return undefined;

  // The ends are converted from axis coordinates to points in the plot area, since the direction
  // of the axes depends on the chart.
  const [from, to] = [convertAxisCoord(chart, x, low, space), convertAxisCoord(chart, x, high, space)];
  const size = getMarkerSize(chart, series, group);
  const marker = new ChartRangeMarker(chart.getCtx(), from.x, from.y, to.x, to.y, size, !isShown);
  const border = getMarkerBorderColor(chart, series, group);
  marker.setStyleProperties(
    getMarkerFill(chart, series, group),
    border ? new Stroke(border, 1, getDefaultMarkerBorderWidth(chart, series, group)) : undefined,
    getMarkerColor(chart, series, group),
    getSelectedInnerColor(chart),
    getSelectedOuterColor(chart),
  );
  if (isSelectable(chart, series, group)) marker.setSelectable(true);
  // A transparent line between both ends makes the whole span react to the pointer, not just the
  // ends. It's as wide as the marker, or wider on touch devices: a marker of 10 px with groups 30
  // px apart gets a line of 30 px, unless the chart has a fixed touch size.
  const hitArea = new Line(chart.getCtx(), from.x, from.y, to.x, to.y);
  const width = Agent.isTouchDevice() ? Math.max(size, getTouchSize(chart)) : size;
  hitArea.setStroke(new Stroke('rgba(0,0,0,0)', 1, width));
  marker.addChild(hitArea);
  // The item's position is halfway between the ends: for (10, 20) and (10, 80), it's (10, 50).
  const middle = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 };
  ChartObjPeer.associate(marker, chart, series, group, undefined, middle);
  return marker;
}

/** Draws the markers of a line or an area. */
export function renderMarkersForSeries(chart: Chart, container: Container, series: number, space: Rectangle): void {
  if (!isSeriesRendered(chart, series)) return;
  const groups = getViewportGroups(chart);
  if (!isRangeSeries(chart, series)) {
    // The infos are collected before anything is drawn, because addMarkers needs the complete list
    // to judge density and to decide on batching.
    const infos: MarkerInfo[] = [];
    for (const group of groups) {
      // No visible area is passed, so markers beyond the edge of the plot area aren't dropped
      // here. `space` only serves to position them.
      const info = getMarkerInfo(chart, series, group, undefined, space);
      if (info) infos.push(info);
    }
    addMarkers(chart, container, infos);
    return;
  }
  for (const group of groups) {
    // getMarkerInfo makes these checks for ordinary series. Range markers don't pass through it,
    // so they are repeated here.
    if (!isDataItemRendered(chart, series, group) || isDataItemFiltered(chart, series, group)) continue;
    const marker = createRangeMarker(chart, series, group, space);
    if (marker) container.addChild(marker);
  }
}
