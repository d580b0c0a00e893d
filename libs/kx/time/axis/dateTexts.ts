import type { ScaleConverters, TimeAxisResources, TimeConverter } from '../options.ts';
import type { TimeScale } from '../scales.ts';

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

/** Writes the label of an interval with the first converter that knows the scale. */
export function formatAxisDate(
  text: string,
  scale: TimeScale | undefined,
  converters: readonly (Converters | undefined)[],
): string {
  const name = typeof scale === 'string' ? scale : '';
  const converter = converters.map((one) => getConverter(one, name)).find(Boolean);
  return converter?.format(text) ?? '';
}

/** For texts beside the axis. On fine scales the time of the day counts. */
export function formatGeneralDate(
  text: string,
  scale: TimeScale | undefined,
  converter: Converters | undefined,
  { defaultDateConverter, defaultDateTimeConverter }: TimeAxisResources = {},
): string {
  const isFine = scale === 'hours' || scale === 'minutes' || scale === 'seconds';
  const own = isConverter(converter) ? converter : undefined;
  return (own ?? (isFine ? defaultDateTimeConverter : defaultDateConverter))?.format(text) ?? '';
}
