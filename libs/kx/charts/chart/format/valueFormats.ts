import type { ValueFormat, ValueKind } from '../chartOptions.ts';
import { hasAxes } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';

/** How values of a kind are written, in labels and tooltips. */
export function getValueFormat(chart: ChartView, kind: ValueKind): ValueFormat {
  const formats = chart.getOptions().valueFormats ?? {};
  const general = hasAxes(chart) && (kind === 'y' || kind === 'y2') ? formats.value : undefined;
  return formats[kind] ?? general ?? {};
}

/** The extent of the value's axis, where it has one, decides how many digits the text needs. */
export function formatVal(
  chart: ChartView,
  format: ValueFormat,
  value: number,
  min?: number,
  max?: number,
  increment?: number,
): string {
  const converted = format.converter?.format(value);
  if (converted) return converted;
  const span = increment ?? Math.abs((max ?? value) - (min ?? 0));
  const digits = span > 0 ? Math.min(6, Math.max(0, 2 - Math.floor(Math.log10(span)))) : 2;
  const converter = chart.getCtx().getNumberConverter({ maximumFractionDigits: digits });
  return converter?.format(value) ?? new Intl.NumberFormat(undefined, { maximumFractionDigits: digits }).format(value);
}
