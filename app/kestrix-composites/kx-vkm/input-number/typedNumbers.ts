import { Config } from 'kxs/kxconfig';
import type { ConverterLike } from 'kxs/kxconverter';
import { CrvI18nUtils } from 'kxs/kxconverterutils-i18n';

const grouped = /^\d{1,3}(\.\d{3})+(,\d*)?$/;

/** Arabic and Persian keyboards have digits and separators of their own, whatever the app shows. */
const toLatin = (text: string, fractionSign: string): string =>
  CrvI18nUtils.getLatnDigits(CrvI18nUtils.getLatnDigits(text, 'arab'), 'arabext')
    .replaceAll('٬', '')
    .replace('٫', fractionSign);

/** Numbers travel with a point and without groups. */
export const pointNumbers = {
  format: (value: unknown): string => String(value ?? ''),
  parse: (text: string): string => toLatin(text, '.'),
} satisfies ConverterLike;

const commaNumbers: typeof pointNumbers = {
  format: (value) => String(value ?? '').replace('.', ','),
  /** A point parts groups of thousands, or stands for the comma where there are no such groups. */
  parse(typed) {
    const text = toLatin(typed, ',');
    return (grouped.test(text) ? text.replaceAll('.', '') : text).replace(',', '.');
  },
};

const hasComma = () => new Intl.NumberFormat(Config.getLocale()).formatToParts(1.5)[1]?.value === ',';

/** Writes numbers as the user's language does, and reads them from any keyboard. */
export const getTypedNumbers = (): typeof pointNumbers => (hasComma() ? commaNumbers : pointNumbers);

const otherDigits = '٠١٢٣٤٥٦٧٨٩۰۱۲۳۴۵۶۷۸۹';

/** What people write a phone number with, beside Latin digits and the point. */
export const phoneSigns = `${otherDigits}+ ()-/`;

/** What numbers are typed with, beside Latin digits and the point. */
export const getNumberSigns = (): string => `${otherDigits}٫٬${hasComma() ? ',' : ''}`;
