import { Config } from '../../kernel/l10n/config.ts';
import type { ConverterLike } from '../converter/converter.ts';
import { languageTag } from '../data/languageTag.ts';
import { isoToDate } from '../iso/isoDate.ts';

/** An ISO text as its field shows it; without a converter of the field's, as the locale writes such a moment. */
export function dateText(
  text: string,
  converter: ConverterLike | null,
  options: Intl.DateTimeFormatOptions = {},
): string {
  const plain = () => new Intl.DateTimeFormat(languageTag(Config.getLocale()), options).format(isoToDate(text));
  return converter?.format?.(text) ?? plain();
}
