/*
 * Writes text labels for the shapes that are already linked to chart items. renderDataLabels sorts
 * the peers so that the foreground comes first, getLabelTargets turns the shape of a peer into one
 * or two boxes to label, and a LabelWriter finds the text, place and style for each. The writer
 * remembers the occupied space across the whole run, so the order of the peers decides which label
 * wins when two collide. Shapes must therefore be drawn and have their peers before this runs.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { Marker } from '../../../plx/shapes/marker.ts';

import type { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { OutputText } from '../../../plx/text/outputText.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { Chart } from '../chart.ts';
import { isBubble, isScatterBubble } from '../chartTypes.ts';
import type { ChartPeer } from '../contract.ts';
import { isNested } from '../data/items.ts';
import { isRangeSeries } from '../data/series.ts';
import { isOutermostBar, isStacked } from '../data/stacks.ts';
import { ChartBar } from '../shapes/bar.ts';
import { ChartBoxAndWhisker } from '../shapes/boxAndWhisker.ts';
import { ChartCandlestick } from '../shapes/candlestick.ts';
import { ChartPolarBar } from '../shapes/polarBar.ts';
import { ChartRangeMarker } from '../shapes/rangeMarker.ts';
import { getDataLabel, getDataLabelStyle, isStackLabelRendered, type LabelEnd } from '../style/dataLabels.ts';
import { asStyle, getStyleDefaults, levelsOf } from '../style/levels.ts';
import { getMarkerColor } from '../style/markers.ts';
import { findPlace, isLabelPlace, type LabelPlace, LabelSpace, placeLabel, type Side } from './labelPlaces.ts';

/** Shape, or end of a shape, that a label belongs to. */
interface LabelTarget {
  readonly box: Rectangle;
  /** Preferred side of the label. */
  readonly side: Side;
  /**
   * Set for the two ends of a range, which have separate labels, and undefined where an item has
   * one label.
   */
  readonly end?: LabelEnd | undefined;
  /** True if a label can be placed on top of it. */
  readonly isSolid: boolean;
  /** True if other shapes touch it on all sides, so that only its inside is free. */
  readonly isEnclosed?: boolean;
}

const opposite = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;

/**
 * Maps a shape to the boxes that its labels are placed around. Kinds of shapes not handled here
 * give an empty list and so get no label.
 */
function getLabelTargets(chart: Chart, shape: Displayable | undefined, peer: ChartPeer): readonly LabelTarget[] {
  if (shape instanceof ChartBar) {
    const [box, side] = [shape.getBoundingBox(), shape.getEndSide()];
    if (!isRangeSeries(chart, peer.getSeriesIndex())) {
      // In a stacked chart the neighboring segments take the space around a bar, so the label has
      // to fit inside.
      return [{ box, side, isSolid: true, isEnclosed: isStacked(chart) }];
    }
    // Both ends share the same box and differ in the side. If the bar ends at the top, the low
    // label prefers the bottom and the high label the top.
    return [
      { box, side: opposite[side], end: 'low', isSolid: true },
      { box, side, end: 'high', isSolid: true },
    ];
  }
  if (shape instanceof ChartPolarBar) {
    return [{ box: shape.getBoundingBox(), side: 'top', isSolid: true, isEnclosed: true }];
  }
  if (shape instanceof ChartRangeMarker) {
    return [
      { box: shape.getBoundingBox1(), side: 'bottom', end: 'low', isSolid: false },
      { box: shape.getBoundingBox2(), side: 'top', end: 'high', isSolid: false },
    ];
  }
  if (shape instanceof Marker) {
    const { x, y, w, h } = shape.getCenterDimensions();
    // Markers of a bubble chart are treated as areas that hold their label. Other markers have it
    // beside them.
    const isSolid = isBubble(chart);
    return [{ box: new Rectangle(x - w / 2, y - h / 2, w, h), side: 'top', isSolid, isEnclosed: isSolid }];
  }
  // The label of a candlestick refers to its body, without the range, and that of a box plot to
  // its median line.
  const part =
    shape instanceof ChartCandlestick
      ? shape.getChangeShape().getBox()
      : shape instanceof ChartBoxAndWhisker
        ? shape.getMedianLine().getDimensionsSelf()
        : undefined;
  return part ? [{ box: part, side: 'top', isSolid: false }] : [];
}

/**
 * Places and draws labels for one rendering pass. Use a single instance for all labels of a chart,
 * because collisions are detected through its occupied space.
 */
class LabelWriter {
  readonly #chart: Chart;
  readonly #container: Container;
  readonly #plotArea: Rectangle;
  readonly #occupiedSpace = new LabelSpace();

  constructor(chart: Chart, container: Container, plotArea: Rectangle) {
    this.#chart = chart;
    this.#container = container;
    this.#plotArea = plotArea;
  }

  write(peer: ChartPeer, target: LabelTarget): void {
    const chart = this.#chart;
    const itemArgs = [chart, peer.getSeriesIndex(), peer.getGroupIndex(), peer.getNestedDataItemIndex()] as const;
    const text = getDataLabel(...itemArgs, target.end);
    const { nested, item, defaults } = levelsOf(...itemArgs);
    // The most specific setting wins: nested item, then item, then the chart's defaults.
    const position = nested?.labelPosition ?? item?.labelPosition ?? defaults.dataLabelPosition;
    if (!text || position === 'none') return;
    const color = getMarkerColor(...itemArgs);
    const styleAt = (place: LabelPlace) => getDataLabelStyle(...itemArgs, color, place, target.end);
    // The size is measured with the style for the center, because the final place isn't known yet
    // and findPlace needs the size to choose it.
    const size = TextUtils.getTextStringDimensions(chart.getCtx(), text, styleAt('center'));
    // A position that names a place is used as it is. Any other value leaves the choice to the
    // target: the center if enclosed, otherwise a place found from its preferred side.
    const place = isLabelPlace(position)
      ? position
      : target.isEnclosed
        ? 'center'
        : findPlace(target.box, size, target.side, this.#plotArea, target.isSolid);
    const isTooSmall = target.isEnclosed && (size.w > target.box.w || size.h > target.box.h);
    // An enclosed label that is too big is left out, such as one 40 pixels wide in a box of 30. If
    // the application named the place, it is drawn anyway.
    if (isTooSmall && !isLabelPlace(position)) return;
    this.#draw(text, placeLabel(target.box, size, place), styleAt(place));
  }

  /** Writes the total of a stack beyond its end. */
  writeTotal(peer: ChartPeer, { box, side }: LabelTarget): void {
    const chart = this.#chart;
    const [series, group] = [peer.getSeriesIndex(), peer.getGroupIndex()];
    // The other segments of the stack return here, so the total isn't repeated on them.
    if (!isOutermostBar(chart, series, group)) return;
    const text = getDataLabel(chart, series, group, undefined, undefined, true);
    if (!text) return;
    const style = asStyle(getStyleDefaults(chart).stackLabelStyle);
    const size = TextUtils.getTextStringDimensions(chart.getCtx(), text, style);
    this.#draw(text, placeLabel(box, size, side), style);
  }

  #draw(text: string, box: Rectangle, style: CSSStyle | undefined): void {
    const canOverlap = getStyleDefaults(this.#chart).dataLabelCollision === 'none';
    // A label that finds its space taken is dropped, not moved. When overlapping is allowed, the
    // space isn't consulted at all.
    if (!canOverlap && !this.#occupiedSpace.take(box)) return;
    const { x, y } = box.getCenter();
    const label = new OutputText(this.#chart.getCtx(), text, x, y);
    label.setCSSStyle(style);
    label.alignCenter();
    label.alignMiddle();
    // Keeps the label from receiving the mouse events meant for the shape below it.
    label.setMouseEnabled(false);
    this.#container.addChild(label);
  }
}

/**
 * Peers with a negative group index give no shape and therefore no label. If a peer has several
 * displayables, the first one counts.
 */
const getShape = (peer: ChartPeer): Displayable | undefined =>
  peer.getGroupIndex() < 0 ? undefined : peer.getDisplayables?.()[0];

/** Returns the items in the foreground first. Items beside each other keep their order. */
function sortByLayer(chart: Chart, peers: readonly ChartPeer[]): readonly ChartPeer[] {
  // Later peers are treated as being in front here, so they get the first choice of space.
  if (isScatterBubble(chart)) return peers.toReversed();
  const layers = new Map<number, ChartPeer[]>();
  for (const peer of peers) {
    const shape = getShape(peer);
    const isOnLine = shape instanceof Marker || shape instanceof ChartRangeMarker;
    // Markers on lines get a layer per series, so series 0 is layer 1 and series 2 is layer 3.
    // Bars, other shapes and nested items share layer 0 and come last.
    const layer = isOnLine && !isNested(peer.getNestedDataItemIndex()) ? 1 + peer.getSeriesIndex() : 0;
    const items = layers.get(layer);
    if (items) items.push(peer);
    else layers.set(layer, [peer]);
  }
  // A Map keeps its insertion order, so peers within a layer stay in their original sequence.
  return [...layers].sort(([one], [other]) => other - one).flatMap(([, items]) => items);
}

/** Writes the values of the items next to them or on them, above everything else. */
export function renderDataLabels(chart: Chart, container: Container, space: Rectangle): void {
  const writer = new LabelWriter(chart, container, space);
  const hasTotals = isStackLabelRendered(chart);
  for (const peer of sortByLayer(chart, chart.getChartObjPeers())) {
    const shape = getShape(peer);
    for (const target of getLabelTargets(chart, shape, peer)) {
      writer.write(peer, target);
      // The bar's own label is written first, so it has priority over the total if both need the
      // same space.
      if (hasTotals && shape instanceof ChartBar) writer.writeTotal(peer, target);
    }
  }
}
