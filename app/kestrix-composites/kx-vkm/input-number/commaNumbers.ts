import { Config } from 'kxs/kxconfig';
import type { ConverterLike } from 'kxs/kxconverter';

const grouped = /^\d{1,3}(\.\d{3})+(,\d*)?$/;

/** Writes fractions with a comma. Numbers travel with a point and without groups. */
const commaNumbers = {
  format: (value: unknown): string => String(value ?? '').replace('.', ','),
  /** A point parts groups of thousands, or stands for the comma where there are no such groups. */
  parse: (text: string): string => (grouped.test(text) ? text.replaceAll('.', '') : text).replace(',', '.'),
} satisfies ConverterLike;

/** For languages that write "1,5". Undefined for all others, which write numbers as they travel. */
export function getCommaNumbers(): typeof commaNumbers | undefined {
  const [, sign] = new Intl.NumberFormat(Config.getLocale()).formatToParts(1.5);
  return sign?.value === ',' ? commaNumbers : undefined;
}
