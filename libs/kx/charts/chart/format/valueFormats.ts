import { convertBy, formatWhole, LinearScaleAxisValueFormatter } from '../../axis/valueFormatter.ts';
import type { ValueFormat, ValueKind } from '../chartOptions.ts';
import { hasAxes } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';

/** Returns the format for values of a kind in labels and tooltips. */
export function getValueFormat(chart: ChartView, kind: ValueKind): ValueFormat {
  const formats = chart.getOptions().valueFormats ?? {};
  const valueFormat = hasAxes(chart) && (kind === 'y' || kind === 'y2') ? formats.value : undefined;
  return formats[kind] ?? valueFormat ?? {};
}

/** Formats a value with all its digits, unless the application has chosen a scale. */
export function formatVal({ converter, scaling = 'none' }: ValueFormat, value: number): string {
  if (scaling === 'none') return convertBy(converter, value) || formatWhole(value);
  return new LinearScaleAxisValueFormatter(value, value, 0, scaling).format(value, converter);
}

/** Values from this one on are abbreviated in labels. Four digits, such as years, are short enough. */
const MIN_SHORT_VALUE = 10_000;

/** Formats a value for a label: 150K. */
export function formatLabel(format: ValueFormat, value: number): string {
  const scaling = format.scaling ?? (Math.abs(value) < MIN_SHORT_VALUE ? 'none' : 'auto');
  return formatVal({ ...format, scaling }, value);
}

/** Formats a date, with the time unless it's midnight, and with the seconds unless there are none. */
export function formatTime(chart: ChartView, { converter }: ValueFormat, time: number): string {
  const date = new Date(time);
  const converted = convertBy(converter, date.toISOString());
  if (converted) return converted;
  const hasSeconds = date.getSeconds() > 0;
  const isMidnight = date.getHours() + date.getMinutes() === 0 && !hasSeconds;
  const locale = chart.getOptions()._locale?.replaceAll('_', '-');
  const timeStyle = hasSeconds ? 'medium' : 'short';
  return new Intl.DateTimeFormat(locale, { dateStyle: 'medium', ...(!isMidnight && { timeStyle }) }).format(date);
}
