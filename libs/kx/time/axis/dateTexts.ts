import { isFineScale, type TimeScale } from '../scales.ts';
import type { ScaleConverters, TimeAxisResources, TimeConverter } from '../timeOptions.ts';

type Converters = TimeConverter | ScaleConverters;

const isConverter = (converter: unknown): converter is TimeConverter =>
  typeof converter === 'object' &&
  converter !== null &&
  'format' in converter &&
  typeof converter.format === 'function';

function getConverter(converters: Converters | undefined, scale: string): TimeConverter | undefined {
  if (!converters || isConverter(converters)) return converters;
  const entry = Object.hasOwn(converters, scale) ? converters[scale] : undefined;
  return [entry, converters.default].find(isConverter);
}

/** Formats the label of an interval with the first converter that covers the scale. */
export function formatAxisDate(
  text: string,
  scale: TimeScale | undefined,
  converters: readonly (Converters | undefined)[],
): string {
  const name = typeof scale === 'string' ? scale : '';
  const converter = converters.map((one) => getConverter(one, name)).find(Boolean);
  return converter?.format(text) ?? '';
}

function hasTimeOfDay(text: string): boolean {
  const date = new Date(text);
  return date.getHours() + date.getMinutes() + date.getSeconds() > 0;
}

/**
 * Formats a date for texts outside the axis. Includes the time of day on fine scales, and for times other than
 * midnight.
 */
export function formatGeneralDate(
  text: string,
  scale: TimeScale | undefined,
  converter: Converters | undefined,
  { defaultDateConverter, defaultDateTimeConverter }: TimeAxisResources = {},
): string {
  const showsTimeOfDay = isFineScale(scale) || hasTimeOfDay(text);
  const singleConverter = isConverter(converter) ? converter : undefined;
  return (singleConverter ?? (showsTimeOfDay ? defaultDateTimeConverter : defaultDateConverter))?.format(text) ?? '';
}
