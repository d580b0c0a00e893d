import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import { isBLAC, isHorizontal, isOverview, isPolar, isSpark } from '../chartTypes.ts';
import type { ChartAxisView, ChartView } from '../contract.ts';
import { getGroupCount, getItemRecord, getSeriesIndices } from '../data/items.ts';
import { isSeriesRendered, isSplitDualY } from '../data/series.ts';
import { _parseLowHighArray, isStackLabelRendered } from '../style/dataLabels.ts';
import { asStyle, getStyleDefaults } from '../style/levels.ts';
import { getSplitterPos } from '../style/sizes.ts';
import { getMinMaxVal } from './dataRange.ts';

const hasLabels = (chart: ChartView) =>
  chart.getOptions().dataLabel !== undefined ||
  getSeriesIndices(chart).some(
    (series) =>
      isSeriesRendered(chart, series) &&
      [...Array(getGroupCount(chart)).keys()].some(
        (group) => (getItemRecord(chart, series, group)?.label ?? undefined) !== undefined,
      ),
  );

/** Labels stand at the ends of bars and over the points of lines, also over the highest of them. */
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

/** Widens what the axis shows, so that the labels at its largest and smallest value have room. */
export function adjustForLabels(
  chart: ChartView,
  axis: ChartAxisView,
  options: AxisOptions,
  { type, length }: { readonly type: 'y' | 'y2'; readonly length: number },
): void {
  if (!isYAdjustmentNeeded(chart) || length <= 0) return;
  const height = getLabelHeight(chart);
  const data = getMinMaxVal(chart, type);
  const { dataMin = data.min, dataMax = data.max } = options;
  const room = getValueRoom(chart, axis, { type, length, height, dataMax }) * (isHorizontal(chart) ? 4 : 2);
  if (dataMin < 0 && dataMin - axis.getGlobalMin() < room) options.dataMin = dataMin - room;
  if (dataMax > 0 && axis.getGlobalMax() - dataMax < room) options.dataMax = dataMax + room;
}

interface Room {
  readonly type: 'y' | 'y2';
  readonly length: number;
  readonly height: number;
  readonly dataMax: number;
}

/** What the height of a label stands for on the axis. */
function getValueRoom(chart: ChartView, axis: ChartAxisView, { type, length, height, dataMax }: Room): number {
  if (axis.Options.scale === 'log') {
    const coord = axis.getUnboundedCoordAt(dataMax);
    const direction = isHorizontal(chart) ? 1 : -1;
    const beyond = coord === undefined ? undefined : axis.getUnboundedValAt(coord + direction * height);
    return Math.abs((beyond ?? dataMax) - dataMax);
  }
  const splitter = getSplitterPos(chart);
  const share = isSplitDualY(chart) ? (type === 'y' ? splitter : 1 - splitter) : 1;
  return ((axis.getViewportMax() - axis.getViewportMin()) / (length * share)) * height;
}
