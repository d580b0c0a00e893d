import type { LocaleHelpers } from '../scene/context.ts';

/** Part of `kxs/kxconverter-number` that drawings need. */
export interface NumberConverters {
  readonly IntlNumberConverter: new (options?: object) => { format(value: number): string };
}

/** Part of `IntlConverterUtils` in `kxs/kxconverterutils-i18n` that drawings need. */
export interface DateConverters {
  isoToDate(text: string): Date;
  isoToLocalDate(text: string): Date;
  dateToLocalIso(date: Date): string;
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

/**
 * Returns an empty text if the offset has seconds, like offsets from before time zones were introduced. ISO texts can't
 * contain them.
 */
function formatUtcOffset(date: Date): string {
  const minutesEastOfUtc = -date.getTimezoneOffset();
  if (!Number.isInteger(minutesEastOfUtc)) return '';
  const minutes = Math.abs(minutesEastOfUtc);
  return `${minutesEastOfUtc < 0 ? '-' : '+'}${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

/** Lets a drawing parse and format numbers and dates like the rest of the app. */
export function createLocaleHelpers(
  { IntlNumberConverter }: NumberConverters,
  { isoToDate, isoToLocalDate, dateToLocalIso }: DateConverters,
): LocaleHelpers {
  return {
    createNumberConverter: (options) => new IntlNumberConverter(options),
    isoToDateConverter(value) {
      if (typeof value !== 'string') return value;
      const date = isoToDate(value);
      return isoToLocalDate(Number.isNaN(date.getTime()) ? value : dateToLocalIso(date));
    },
    dateToIsoWithTimeZoneConverter: (value) =>
      value instanceof Date ? `${dateToLocalIso(value)}${formatUtcOffset(value)}` : value,
  };
}
