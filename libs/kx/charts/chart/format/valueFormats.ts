import { IntlNumberConverter } from '../../../locale/numbers/intlNumberConverter.ts';
import { CacheKey } from '../../../plx/component/baseComponentCache.ts';
import { convertBy, LinearScaleAxisValueFormatter } from '../../axis/valueFormatter.ts';
import type { ValueFormat, ValueKind } from '../chartOptions.ts';
import { hasAxes } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';

/** Converters by number of decimal places. */
const converters = new CacheKey<Map<number, IntlNumberConverter>>();

/** Returns the format for values of a kind in labels and tooltips. */
export function getValueFormat(chart: ChartView, kind: ValueKind): ValueFormat {
  const formats = chart.getOptions().valueFormats ?? {};
  const valueFormat = hasAxes(chart) && (kind === 'y' || kind === 'y2') ? formats.value : undefined;
  return formats[kind] ?? valueFormat ?? {};
}

/**
 * Formats a value. With the range of an axis, or with a scaling, the text is as short as the labels of an axis: 150K.
 * Otherwise, and with the scaling "none", it contains the whole number and the relevant decimal places.
 */
export function formatVal(
  chart: ChartView,
  { converter, scaling }: ValueFormat,
  value: number,
  min?: number,
  max?: number,
  increment?: number,
): string {
  if (scaling !== 'none' && (scaling || (min !== undefined && max !== undefined))) {
    const formatter = new LinearScaleAxisValueFormatter(min ?? value, max ?? value, increment ?? 0, scaling);
    return formatter.format(value, converter) ?? '';
  }
  return convertBy(converter, value) || formatUnscaled(chart, value);
}

function formatUnscaled(chart: ChartView, value: number): string {
  const magnitude = Math.abs(value);
  const digits = magnitude > 0 && magnitude < 1 ? Math.min(15, 2 - Math.floor(Math.log10(magnitude))) : 2;
  const cache = chart.getOptionsCache();
  const cachedConverter = cache.getFromCachedMap(converters, digits);
  const converter = cachedConverter ?? new IntlNumberConverter({ maximumFractionDigits: digits });
  if (!cachedConverter) cache.putToCachedMap(converters, digits, converter);
  return converter.format(value);
}

/** Formats a date, with the time unless it's midnight. */
export function formatTime(chart: ChartView, { converter }: ValueFormat, time: number): string {
  const date = new Date(time);
  const converted = convertBy(converter, date.toISOString());
  if (converted) return converted;
  const isMidnight = date.getHours() + date.getMinutes() + date.getSeconds() === 0;
  const locale = chart.getOptions()._locale?.replaceAll('_', '-');
  return new Intl.DateTimeFormat(locale, { dateStyle: 'medium', ...(!isMidnight && { timeStyle: 'short' }) }).format(
    date,
  );
}
