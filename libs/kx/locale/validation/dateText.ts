import type { ConverterLike } from '../converter/converter.ts';
import { IntlDateTimeConverter } from '../dates/intlDateTimeConverter.ts';

/** An ISO text as its field shows it; without a converter of the field's, as the locale writes such a moment. */
export function dateText(
  text: string,
  converter: ConverterLike | null,
  options: Intl.DateTimeFormatOptions = {},
): string {
  return converter?.format?.(text) ?? new IntlDateTimeConverter(options).format(text);
}
