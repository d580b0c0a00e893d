import type { ConverterLike } from '../converter/converter.ts';
import { IntlDateTimeConverter } from '../dates/intlDateTimeConverter.ts';

/** Formats an ISO text like its field. If the field has no converter, uses the format of the locale. */
export function dateText(
  text: string,
  converter: ConverterLike | null,
  options: Intl.DateTimeFormatOptions = {},
): string {
  return converter?.format?.(text) ?? new IntlDateTimeConverter(options).format(text);
}
