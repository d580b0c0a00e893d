import type { Container } from '../../../plx/scene/container.ts';
import { PatternFill } from '../../../plx/scene/patternFill.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { Chart } from '../chart.ts';
import { getHighVal, getItemRecord, getLowVal, getXVal, toNumber } from '../data/items.ts';
import { getSeriesType, isDataItemRendered } from '../data/series.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { getValueAxis } from '../plotCoords.ts';
import { ChartCandlestick } from '../shapes/candlestick.ts';
import { getBarFill } from '../shapes/fills.ts';
import { getBarWidth } from '../style/bars.ts';
import {
  getBorderColor,
  getBorderWidth,
  getColor,
  getSelectedInnerColor,
  getSelectedOuterColor,
  isSelectable,
} from '../style/colors.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getViewportGroups } from './viewportGroups.ts';

/** A pattern alone would not show where a candlestick ends. */
function getStroke(chart: Chart, group: number, fill: unknown): Stroke | undefined {
  const color = getBorderColor(chart, 0, group) ?? (fill instanceof PatternFill ? fill.getColor() : undefined);
  return color ? new Stroke(color, 1, getBorderWidth(chart, 0, group)) : undefined;
}

function renderCandlestick(chart: Chart, container: Container, group: number): void {
  const axis = getValueAxis(chart, 0);
  const item = getItemRecord(chart, 0, group);
  const x = chart.xAxis?.getUnboundedCoordAt(getXVal(chart, 0, group));
  const open = axis?.getBoundedCoordAt(toNumber(item?.open));
  const close = axis?.getBoundedCoordAt(toNumber(item?.close));
  if (x === undefined || open === undefined || close === undefined) return;
  const [lowest, highest] = [getLowVal(chart, 0, group), getHighVal(chart, 0, group)];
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
  const fill = getBarFill(chart, 0, group, width);
  const stroke = getStroke(chart, group, fill);
  const [inner, outer] = [getSelectedInnerColor(chart), getSelectedOuterColor(chart)];
  const color = getColor(chart, 0, group);
  candlestick.setChangeStyle(fill, stroke, color, inner, outer);
  const rangeColor = getStyleDefaults(chart).stockRangeColor ?? color;
  candlestick.setRangeStyle(new SolidFill(rangeColor), stroke, rangeColor, outer);
  if (isSelectable(chart, 0, group)) candlestick.setCursor(SelectionEffectUtils.getSelectingCursor());
  container.addChild(candlestick);
  ChartObjPeer.associate(candlestick, chart, 0, group, undefined, { x, y: (open + close) / 2 });
}

/** A stock chart shows one price. */
export function renderCandlesticks(chart: Chart, container: Container): void {
  if (getSeriesType(chart, 0) !== 'candlestick') return;
  for (const group of getViewportGroups(chart)) {
    if (isDataItemRendered(chart, 0, group)) renderCandlestick(chart, container, group);
  }
}
