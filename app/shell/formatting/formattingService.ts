import { Config } from 'kxs/kxconfig';
import { Runtime, services } from 'vkcore';
import { say } from '../../i18n/formatting.ts';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { decodeBase64, encodeBase64 } from './base64.ts';
import { daysBetween, distanceOf, readZoneOffsets, toLocalIso, toMoment } from './moments.ts';

type Values = Readonly<Record<string, unknown>>;
type Formatter = Intl.DateTimeFormat | Intl.NumberFormat | Intl.RelativeTimeFormat;

export const isYes = (value: unknown) => value === true || /^(y|yes|true)$/i.test(String(value));
const isMoment = (value: unknown): value is string | number | Date =>
  (typeof value === 'string' && value !== '') || typeof value === 'number' || value instanceof Date;
const isThisYear = (value: unknown) => isMoment(value) && toMoment(value).getFullYear() === new Date().getFullYear();
const dayAndMonth = { day: 'numeric', month: 'short' } as const;
const capitalize = (text: string) => text.charAt(0).toLocaleUpperCase(getTextLocale()) + text.slice(1);

/**
 * Returns whether the user's time pattern, such as "HH:mm" or "h:mm a", has 24 or 12 hours. If there's no pattern, the
 * language decides.
 */
export function readHourCycle(): 'h12' | 'h23' | undefined {
  const pattern = services.UserSettingsProvider.getInstance().getLocalUserSettings()?.TimeFormat ?? '';
  if (pattern.includes('H')) return 'h23';
  return pattern.includes('h') ? 'h12' : undefined;
}

/**
 * Formats the values of records. Numbers and the order of dates follow the user's region, and words the language of the
 * app's texts. Empty values stay empty.
 */
export class FormattingService {
  /** Cached, because creating a formatter takes far longer than using it. */
  readonly #formatters = new Map<string, Formatter>();
  /** Time zone of the formatters, which don't notice when the user travels. */
  #zoneOffsets = readZoneOffsets();
  /** Cached, since the profile options that contain it are long, and only change when a user signs in. */
  #corporateCurrency: { readonly code: string | null; readonly options: string | undefined } | undefined;

  static getInstance(): FormattingService {
    return Runtime.current.get(FormattingService);
  }

  /** Uses the company's currency. */
  formatCurrency(value: unknown): string {
    return this.formatCurrencyOfCode(value, this.#findCurrency());
  }

  /** Returns the code, the symbols and the names of a currency. Defaults to the company's currency. */
  getCurrencyNames(currency = this.#findCurrency()): readonly string[] {
    if (!currency) return [];
    return (['code', 'symbol', 'narrowSymbol', 'name'] as const).flatMap((currencyDisplay) => {
      const format = new Intl.NumberFormat(Config.getLocale(), { style: 'currency', currency, currencyDisplay });
      // A name can have a plural.
      const parts = [1, 2].flatMap((amount) => format.formatToParts(amount));
      return parts.flatMap(({ type, value }) => (type === 'currency' ? value : []));
    });
  }

  /** Shows whole amounts without decimals. */
  formatCurrencyOfCode(value: unknown, currency: string | null | undefined): string {
    return this.#formatNumber(value, {
      trailingZeroDisplay: 'stripIfInteger',
      ...(currency && { style: 'currency', currency }),
    });
  }

  formatCount(value: unknown): string {
    return this.#formatNumber(value, {});
  }

  /** Formats a fraction: 0.35 is 35%. */
  formatPercent(value: unknown): string {
    return this.#formatNumber(value, { style: 'percent', maximumFractionDigits: 2 });
  }

  formatPercentInt(value: unknown): string {
    return this.#formatNumber(value, { style: 'percent' }, 100);
  }

  /** Leaves out the current year. */
  formatDate(value: unknown): string {
    return this.#formatMoment(value, isThisYear(value) ? dayAndMonth : { dateStyle: 'medium' });
  }

  /** Leaves out the current year. */
  formatDateTime(value: unknown): string {
    return this.#formatMoment(
      value,
      isThisYear(value)
        ? { ...dayAndMonth, hour: this.#findHourStyle(), minute: '2-digit' }
        : { dateStyle: 'medium', timeStyle: 'short' },
    );
  }

  formatFullDateTime(value: unknown): string {
    return this.#formatMoment(value, { dateStyle: 'full', timeStyle: 'short' });
  }

  /** Leaves out the current year. */
  formatAppointmentLongDate(value: unknown): string {
    return this.#formatMoment(value, isThisYear(value) ? { day: 'numeric', month: 'long' } : { dateStyle: 'long' });
  }

  /** Returns the day of the week and the date, such as "Tuesday, March 10". */
  formatWeekday(value: unknown, year?: 'numeric'): string {
    return this.#formatMoment(value, { weekday: 'long', day: 'numeric', month: 'long', year });
  }

  formatAppointmentHour(value: unknown): string {
    return this.#formatMoment(value, { timeStyle: 'short' });
  }

  formatDateAsMonthYear(value: unknown): string {
    return this.#formatMoment(value, { month: 'long', year: 'numeric' });
  }

  /** Returns the name of the day from yesterday to tomorrow, and the date for all other days. */
  formatDateRelative(value: unknown): string {
    return this.#withMoment(value, (moment) => {
      const days = daysBetween(new Date(), moment);
      if (Math.abs(days) > 1) return this.formatDate(value);
      return capitalize(this.#formatter(Intl.RelativeTimeFormat, { numeric: 'auto' }).format(days, 'day'));
    });
  }

  /** Returns the time relative to now, for use after a label: "4 min. ago". */
  formatDateTimeRelatively(value: unknown): string {
    return this.#withMoment(value, (moment) => {
      const distance = distanceOf(moment, new Date());
      const options = { numeric: 'auto', style: 'short' } as const;
      return distance ? this.#formatter(Intl.RelativeTimeFormat, options).format(...distance) : this.formatDate(value);
    });
  }

  formatPrimaryFlag(value: unknown, label: string): string {
    return isYes(value) ? say('labels.PRIMARY_OF', toMidSentence(label)) : '';
  }

  formatExternalFlag(value: unknown, label: string): string {
    return isYes(value) ? say('labels.EXTERNAL_OF', label) : '';
  }

  formatOwnerFlag(value: unknown): string {
    return isYes(value) ? say('labels.Owner') : '';
  }

  formatCriticalFlag(value: unknown): string {
    return isYes(value) ? say('labels.Critical') : '';
  }

  formatMobileNumber(value: unknown, record: Values): string {
    return formatPhone(value, record.FormattedMobileNumber, record.MobileCountryCode);
  }

  formatWorkPhoneNumber(value: unknown, record: Values): string {
    return formatPhone(value, record.FormattedWorkPhoneNumber, record.WorkPhoneCountryCode);
  }

  /** The server sends long texts in Base64. */
  formatAttachment(value: unknown): string {
    return typeof value === 'string' ? decodeBase64(value) : '';
  }

  encodeBase64(text: string): string {
    return encodeBase64(text);
  }

  decodeBase64(text: string): string {
    return decodeBase64(text);
  }

  /** Returns the date in the format of form fields: local time without a time zone. */
  dateToLocalISO(value: string | number | Date): string {
    return toLocalIso(toMoment(value));
  }

  /** Returns the number of days since a date. Negative for future dates. */
  getNumberOfDays(value: string | number | Date): number {
    return daysBetween(toMoment(value), new Date());
  }

  /** Turns "Company news" and "company_news" into "companyNews". */
  toCamelCase(text: string): string {
    const [first = '', ...others] = text
      .toLowerCase()
      .split(/[^\p{L}\p{N}]+/u)
      .filter(Boolean);
    return first + others.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join('');
  }

  #findCurrency(): string | null {
    const options = services.UserSettingsProvider.getInstance().getLocalUserSettings()?.ProfileOptions;
    if (options === undefined) return null;
    if (!this.#corporateCurrency || this.#corporateCurrency.options !== options) {
      this.#corporateCurrency = { code: getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY'), options };
    }
    return this.#corporateCurrency.code;
  }

  #formatNumber(value: unknown, options: Intl.NumberFormatOptions, divisor = 1): string {
    const number = typeof value === 'string' && value.trim() ? Number(value) : value;
    if (typeof number !== 'number') return '';
    if (Number.isNaN(number)) throw new Error('The value is not a number');
    return this.#formatter(Intl.NumberFormat, options, Config.getLocale()).format(number / divisor);
  }

  #formatMoment(value: unknown, options: Intl.DateTimeFormatOptions): string {
    const withClock = options.timeStyle || options.hour ? { ...options, hourCycle: readHourCycle() } : options;
    return this.#withMoment(value, (moment) => this.#formatter(Intl.DateTimeFormat, withClock).format(moment));
  }

  /**
   * Some languages write "09:30" instead of "9:30". In a text that also contains a date, the platform only adds this
   * zero if asked to.
   */
  #findHourStyle(): '2-digit' | 'numeric' {
    return /^\p{Nd}{2}/u.test(this.formatAppointmentHour(new Date(2000, 0, 1, 9))) ? '2-digit' : 'numeric';
  }

  #withMoment(value: unknown, format: (moment: Date) => string): string {
    return isMoment(value) ? format(toMoment(value)) : '';
  }

  #formatter<const Options extends object, Kind extends Formatter>(
    kind: new (locale: string, options: Options) => Kind,
    options: Options,
    locale = getTextLocale(),
  ): Kind {
    if (this.#zoneOffsets !== readZoneOffsets()) {
      this.#zoneOffsets = readZoneOffsets();
      this.#formatters.clear();
    }
    const key = `${locale} ${JSON.stringify(options)}`;
    const known = this.#formatters.get(key);
    if (known instanceof kind) return known;
    const formatter = new kind(locale, options);
    this.#formatters.set(key, formatter);
    return formatter;
  }
}

const digitsOf = (text: string) => text.replace(/\D+/g, '');

/**
 * Returns the number as the server has formatted it. If the user has changed it since, returns the new number with the
 * country code. Numbers that start with zero are domestic, and get none.
 */
function formatPhone(value: unknown, formatted: unknown, country: unknown): string {
  if (!value) return '';
  const number = String(value);
  const written = formatted ? String(formatted) : '';
  const [withoutExtension = ''] = written.split(/[a-z#,;]/i);
  if (written && digitsOf(withoutExtension).endsWith(digitsOf(number).replace(/^0+/, ''))) return written;
  return country && !/^[+0]/.test(number) ? `+${String(country).replace(/^\+/, '')} ${number}` : number;
}
