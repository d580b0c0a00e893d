import type { ConverterLike } from '../converter/converter.ts';
import { IntlDateTimeConverter } from '../dates/intlDateTimeConverter.ts';

/** Formats an ISO text with the converter of a field, or in the format of the locale if there is no converter. */
export function dateText(
  text: string,
  converter: ConverterLike | null,
  options: Intl.DateTimeFormatOptions = {},
): string {
  return converter?.format?.(text) ?? new IntlDateTimeConverter(options).format(text);
}
