import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { Cache } from '../../plx/util/cache.ts';
import { getPercentPlaces } from '../axis/rounding.ts';
import { formatWhole, LinearScaleAxisValueFormatter } from '../axis/valueFormatter.ts';
import { getThreshold, getValThresholdIdx } from './gaugeData.ts';
import type { GaugeOptions } from './gaugeOptions.ts';

/** English defaults. An application can replace them with the `translations` option. */
export const strings = {
  componentName: 'Gauge',
  labelDataVisualization: 'Data visualization',
  labelAndValue: '{0}: {1}',
  labelNoData: 'Nothing to show',
} as const;

// All gauges can share these converters, because they follow changes of the locale.
const percentConverters = new Cache<number, IntlNumberConverter>(10);

function formatPercent(share: number): string {
  const places = getPercentPlaces(share);
  const converter =
    percentConverters.get(places) ??
    new IntlNumberConverter({ style: 'percent', minimumFractionDigits: places, maximumFractionDigits: places });
  percentConverters.put(places, converter);
  return converter.format(share);
}

/** Returns the value as the gauge shows it. */
export function getFormattedMetricLabel(
  { min = 0, max = 100, metricLabel = {}, value: currentValue }: GaugeOptions,
  value = currentValue ?? undefined,
): string {
  if (value === undefined || !Number.isFinite(value)) return '';
  if (metricLabel.textType === 'percent') return formatPercent(max > min ? (value - min) / (max - min) : 0);
  const { scaling = 'auto' } = metricLabel;
  if (scaling === 'none') return formatWhole(value);
  return new LinearScaleAxisValueFormatter(value, value, 0, scaling).format(value);
}

/** Returns the application's description of the value's threshold, or else of the gauge. */
export function getDescription(options: GaugeOptions, value?: number): string | undefined {
  const threshold = getThreshold(options, getValThresholdIdx(options, value));
  return threshold?.shortDesc || options.shortDesc || undefined;
}

export const getTooltipString = (options: GaugeOptions): string =>
  getDescription(options) ?? getFormattedMetricLabel(options);
