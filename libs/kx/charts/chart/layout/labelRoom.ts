/*
 * Makes room for data labels by widening the data limits in the options of a value axis. The axis
 * passed in must already have a range, because the height of a label in pixels is converted to
 * axis values with its current scale. The limits are changed in place, and the result tells the
 * caller whether the axis has to be calculated again with them.
 */
import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import type { ChartItem } from '../chartOptions.ts';
import { isBLAC, isHorizontal, isOverview, isPolar, isSpark } from '../chartTypes.ts';
import type { ChartAxisView, ChartView } from '../contract.ts';
import { isSplitDualY } from '../data/series.ts';
import { _parseLowHighArray, isStackLabelRendered } from '../style/dataLabels.ts';
import { asStyle, getStyleDefaults } from '../style/levels.ts';
import { getSplitterPos } from '../style/sizes.ts';
import { getMinMaxVal } from './dataRange.ts';

const hasLabelsKey = new CacheKey<boolean>();

function hasLabels(chart: ChartView): boolean {
  // A label callback counts as having labels, even if it returns nothing for some items, because
  // it isn't called here.
  if (chart.getOptions().dataLabel !== undefined) return true;
  const cache = chart.getOptionsCache();
  let found = cache.getFromCache(hasLabelsKey);
  // Compares with undefined, so that a cached false is also reused and the items aren't searched
  // again.
  if (found === undefined) {
    // The type of null is 'object' too, hence the optional access. Plain numbers can't have a
    // label, and an empty one needs no room.
    const hasLabel = (item: ChartItem | number | null) => typeof item === 'object' && (item?.label ?? '') !== '';
    found = (chart.getOptions().series ?? []).some(({ items }) => items?.some(hasLabel));
    cache.putToCache(hasLabelsKey, found);
  }
  return found;
}

/**
 * Whether the value axes need extra room, because labels are placed at the ends of bars and above points, including the
 * highest.
 */
export function isYAdjustmentNeeded(chart: ChartView): boolean {
  if (!isBLAC(chart) || isPolar(chart) || isSpark(chart) || isOverview(chart)) return false;
  return isStackLabelRendered(chart) || hasLabels(chart);
}

function getLabelHeight(chart: ChartView): number {
  const { stackLabelStyle, _dataLabelStyle, dataLabelStyle } = getStyleDefaults(chart);
  const style = isStackLabelRendered(chart)
    ? asStyle(stackLabelStyle)
    : CSSStyle.mergeStyles([asStyle(_dataLabelStyle), _parseLowHighArray(dataLabelStyle)]);
  return TextUtils.getTextStringHeight(chart.getCtx(), style);
}

type Scale = Pick<
  ChartAxisView,
  | 'Options'
  | 'getGlobalMin'
  | 'getGlobalMax'
  | 'getViewportMin'
  | 'getViewportMax'
  | 'getUnboundedCoordAt'
  | 'getUnboundedValAt'
>;

interface AxisLength {
  readonly type: 'y' | 'y2';
  readonly length: number;
}

/**
 * Extends the range of the axis, so that the labels at its largest and smallest value have room. Returns false if they
 * have it anyway.
 */
export function adjustForLabels(
  chart: ChartView,
  axis: Scale,
  options: AxisOptions,
  { type, length }: AxisLength,
  measure = getLabelHeight,
): boolean {
  // A length of 0 would lead to a division by zero in the conversion to axis values.
  if (!isYAdjustmentNeeded(chart) || length <= 0) return false;
  const data = getMinMaxVal(chart, type);
  // Limits in the options take precedence over those of the data, so a second call with the same
  // options starts from the range that the first one extended.
  const { dataMin = data.min, dataMax = data.max } = options;
  const labelExtent = getLabelExtent(chart, axis, { type, length }, { height: measure(chart), dataMax });
  // Text runs along the value axis of a horizontal chart and needs more room there. If a label
  // takes up 5 values, the room is 20 there and 10 in a vertical chart.
  const room = labelExtent * (isHorizontal(chart) ? 4 : 2);
  // Only bars below zero have their end at the bottom. For data from 0 upwards, the low limit
  // stays as it is.
  const isLowExtended = dataMin < 0 && dataMin - axis.getGlobalMin() < room;
  const isHighExtended = dataMax > 0 && axis.getGlobalMax() - dataMax < room;
  if (isLowExtended) options.dataMin = dataMin - room;
  if (isHighExtended) options.dataMax = dataMax + room;
  return isLowExtended || isHighExtended;
}

/** Returns the height of a label in axis values. */
function getLabelExtent(
  chart: ChartView,
  axis: Scale,
  { type, length }: AxisLength,
  { height, dataMax }: { readonly height: number; readonly dataMax: number },
): number {
  if (axis.Options.scale === 'log') {
    // On a logarithmic scale a pixel covers a different amount at each place, so the extent is
    // measured right at the largest value. Vertical coordinates shrink upwards, hence the negative
    // direction.
    const coord = axis.getUnboundedCoordAt(dataMax);
    const direction = isHorizontal(chart) ? 1 : -1;
    const valueBeyondLabel = coord === undefined ? undefined : axis.getUnboundedValAt(coord + direction * height);
    return Math.abs((valueBeyondLabel ?? dataMax) - dataMax);
  }
  const splitter = getSplitterPos(chart);
  // With the splitter at 0.6, a split chart gives 0.6 of the length to y and the remaining 0.4 to
  // y2.
  const share = isSplitDualY(chart) && type === 'y2' ? 1 - splitter : splitter;
  return ((axis.getViewportMax() - axis.getViewportMin()) / (length * share)) * height;
}
