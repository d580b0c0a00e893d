import { JsonUtils } from '../../../plx/util/jsonUtils.ts';
import type { AxisOptions } from '../../axis/axisOptions.ts';
import { ChartDefaults } from '../chartDefaults.ts';
import type { ChartOptions } from '../chartOptions.ts';

const off = { rendered: 'off' } as const;

/**
 * Options that replace those of the main chart. They turn off most features, unless `overview.content` sets them again.
 */
const smallChartDefaults: ChartOptions = {
  _isOverview: true,
  _duringZoomAndScroll: false,
  _initialZoomed: false,
  initialZooming: 'none',
  zoomAndScroll: 'off',
  dragMode: 'off',
  drilling: 'off',
  hoverBehavior: 'none',
  dataCursor: 'off',
  stackLabel: 'off',
  animationOnDisplay: 'none',
  animationOnDataChange: 'none',
  overview: off,
  legend: off,
  titleSeparator: off,
  layout: { verticalAxisGap: 2 },
  styleDefaults: { lineWidth: 1.5 },
};

/** Returns the options of the small chart: those of the main chart, overridden by `overview.content`. */
export function getOverviewContent(options: ChartOptions): ChartOptions {
  const noClone = new ChartDefaults().getNoCloneObject();
  const { overview, title, subtitle, footnote, dnd, dataLabel, stackLabelProvider, tooltip, ...chartOptions } = options;
  const hide = (axis: AxisOptions = {}): AxisOptions => {
    const { viewportMin, viewportMax, viewportStartGroup, viewportEndGroup, ...otherOptions } = axis;
    return { ...otherOptions, ...off };
  };
  const axes = { xAxis: hide(chartOptions.xAxis), yAxis: hide(chartOptions.yAxis), y2Axis: hide(chartOptions.y2Axis) };
  const chart: ChartOptions = JsonUtils.merge(smallChartDefaults, { ...chartOptions, ...axes }, noClone);
  return JsonUtils.merge(overview?.content, chart, noClone);
}
