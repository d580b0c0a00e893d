import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { LinearScaleAxisValueFormatter } from '../axis/valueFormatter.ts';
import { getThreshold, getValThresholdIdx } from './gaugeData.ts';
import type { GaugeOptions } from './gaugeOptions.ts';

/** English defaults. An application can replace them with the `translations` option. */
export const strings = {
  componentName: 'Gauge',
  labelDataVisualization: 'Data visualization',
  labelAndValue: '{0}: {1}',
  labelNoData: 'No data to display',
} as const;

// All gauges can share these converters, because they follow changes of the locale.
const percent = new IntlNumberConverter({ style: 'percent', maximumFractionDigits: 0 });
const plain = new IntlNumberConverter({ maximumFractionDigits: 2 });

/** Numbers from this one on are abbreviated, as in 12K. */
const MIN_SCALED_NUMBER = 1000;

/** Returns the value as the gauge shows it. */
export function getFormattedMetricLabel(
  { min = 0, max = 100, metricLabel = {}, value: currentValue }: GaugeOptions,
  value = currentValue ?? undefined,
): string {
  if (value === undefined || !Number.isFinite(value)) return '';
  if (metricLabel.textType === 'percent') return percent.format(max > min ? (value - min) / (max - min) : 0);
  const { scaling = 'auto' } = metricLabel;
  if (scaling === 'none' || (scaling === 'auto' && Math.abs(value) < MIN_SCALED_NUMBER)) return plain.format(value);
  return new LinearScaleAxisValueFormatter(value, value, 0, scaling, 'off').format(value);
}

/** Returns the application's description of the value's threshold, or else of the gauge. */
export function getDescription(options: GaugeOptions, value?: number): string | undefined {
  const threshold = getThreshold(options, getValThresholdIdx(options, value));
  return threshold?.shortDesc || options.shortDesc || undefined;
}

export const getTooltipString = (options: GaugeOptions): string =>
  getDescription(options) ?? getFormattedMetricLabel(options);
