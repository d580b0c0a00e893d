/*
 * Draws the candlesticks of a stock chart from the open, close, low and high values of series 0.
 * renderCandlesticks goes through the groups in the viewport, and renderCandlestick computes the
 * coordinates, chooses the styles and links the finished shape to its item. isHollow is the shared
 * decision behind the fill, the border and the border of the range, so a change to it affects all
 * three.
 */
import type { Container } from '../../../plx/scene/container.ts';
import { PatternFill } from '../../../plx/scene/patternFill.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import type { Chart } from '../chart.ts';
import { getHighVal, getItemRecord, getLowVal, getXVal, toNumber } from '../data/items.ts';
import { getSeriesType, isDataItemRendered, isStockValRising } from '../data/series.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { getValueAxis } from '../plotCoords.ts';
import { ChartCandlestick } from '../shapes/candlestick.ts';
import { getBarFill } from '../shapes/fills.ts';
import { getBarWidth } from '../style/bars.ts';
import {
  getBackgroundColor,
  getBorderColor,
  getBorderWidth,
  getColor,
  getPattern,
  getSelectedInnerColor,
  getSelectedOuterColor,
  isSelectable,
} from '../style/colors.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getViewportGroups } from './viewportGroups.ts';

/** Share of the background color in the fill of a fallen price. */
const PALENESS = 0.75;

/** Fallen prices look hollow, unless the application sets their color, or a pattern distinguishes them. */
const isHollow = (chart: Chart, group: number) =>
  !isStockValRising(chart, 0, group) && !getItemRecord(chart, 0, group)?.color && !getPattern(chart, 0, group);

/**
 * Returns the border. Candlesticks with a pattern or a pale fill always have one, because their edges wouldn't be
 * visible otherwise.
 */
function getStroke(chart: Chart, group: number, fill: unknown): Stroke | undefined {
  // The fill has to be chosen before this call, because a pattern is recognized by the class of
  // the fill.
  const needsEdge = fill instanceof PatternFill || isHollow(chart, group);
  // A border color that is set takes precedence. Otherwise the item's own color serves as the
  // edge, and a plain filled candlestick gets no border.
  const color = getBorderColor(chart, 0, group) ?? (needsEdge ? getColor(chart, 0, group) : undefined);
  return color ? new Stroke(color, 1, getBorderWidth(chart, 0, group)) : undefined;
}

function renderCandlestick(chart: Chart, container: Container, group: number): void {
  const axis = getValueAxis(chart, 0);
  const item = getItemRecord(chart, 0, group);
  // The position along the group axis is unbounded, while the values below use bounded
  // coordinates.
  const x = chart.xAxis?.getUnboundedCoordAt(getXVal(chart, 0, group));
  const open = axis?.getBoundedCoordAt(toNumber(item?.open));
  const close = axis?.getBoundedCoordAt(toNumber(item?.close));
  // Open and close are required, whereas a candlestick without low and high is still drawn.
  if (x === undefined || open === undefined || close === undefined) return;
  const [lowest, highest] = [getLowVal(chart, 0, group), getHighVal(chart, 0, group)];
  // The range needs both ends. If just the low value is known, both low and high stay undefined.
  const hasRange = lowest !== undefined && highest !== undefined;
  const width = getBarWidth(chart, 0, group);
  const candlestick = new ChartCandlestick(chart, {
    x,
    width,
    open,
    close,
    low: hasRange ? axis?.getBoundedCoordAt(lowest) : undefined,
    high: hasRange ? axis?.getBoundedCoordAt(highest) : undefined,
  });
  const color = getColor(chart, 0, group);
  const pale = ColorUtils.interpolateColor(color, getBackgroundColor(chart, true), PALENESS);
  const fill = isHollow(chart, group) ? new SolidFill(pale) : getBarFill(chart, 0, group, width);
  const stroke = getStroke(chart, group, fill);
  const [inner, outer] = [getSelectedInnerColor(chart), getSelectedOuterColor(chart)];
  // The unmodified color is passed along with the fill, so it stays available even when the fill
  // is the pale one.
  candlestick.setChangeStyle(fill, stroke, color, inner, outer);
  const rangeColor = getStyleDefaults(chart).stockRangeColor ?? color;
  // By default, a hollow candlestick only has a border around its pale part, not around the range.
  const hasOwnBorder = getBorderColor(chart, 0, group) !== undefined;
  // A hollow candlestick without a border color of its own has a stroke made from the item color,
  // and that one is left off the range. A candlestick with a pattern keeps its stroke in both
  // places.
  const rangeStroke = isHollow(chart, group) && !hasOwnBorder ? undefined : stroke;
  candlestick.setRangeStyle(new SolidFill(rangeColor), rangeStroke, rangeColor, outer);
  if (isSelectable(chart, 0, group)) candlestick.setCursor(SelectionEffectUtils.getSelectingCursor());
  container.addChild(candlestick);
  // The point given to the peer is the middle of the body: with open at 120 and close at 80, y is
  // 100.
  ChartObjPeer.associate(candlestick, chart, 0, group, undefined, { x, y: (open + close) / 2 });
}

/** A stock chart shows only its first series. */
export function renderCandlesticks(chart: Chart, container: Container): void {
  if (getSeriesType(chart, 0) !== 'candlestick') return;
  for (const group of getViewportGroups(chart)) {
    if (isDataItemRendered(chart, 0, group)) renderCandlestick(chart, container, group);
  }
}
