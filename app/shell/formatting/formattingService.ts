import { Config } from 'kxs/kxconfig';
import { Runtime, services } from 'vkcore';
import { say } from '../../i18n/formatting.ts';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { getUserInfo, getUserProfileOption } from '../../userAccess/userSettings.ts';
import { decodeBase64, encodeBase64 } from './base64.ts';
import { daysBetween, distanceOf, toLocalIso, toMoment } from './moments.ts';

type Values = Readonly<Record<string, unknown>>;
type Formatter = Intl.DateTimeFormat | Intl.NumberFormat | Intl.RelativeTimeFormat;

export const isYes = (value: unknown) => value === true || /^(y|yes|true)$/i.test(String(value));
const capitalize = (text: string) => text.charAt(0).toLocaleUpperCase(getTextLocale()) + text.slice(1);

/** The clock of the user's pattern for times, such as "HH:mm" or "h:mm a". Without one, their language decides. */
export function readHourCycle(): 'h12' | 'h23' | undefined {
  const pattern = services.UserSettingsProvider.getInstance().getLocalUserSettings()?.TimeFormat ?? '';
  if (pattern.includes('H')) return 'h23';
  return pattern.includes('h') ? 'h12' : undefined;
}

/**
 * Turns the values of records into what the user reads: numbers and the order of dates as in their region, words in the
 * language of the texts around them. What is empty stays empty.
 */
export class FormattingService {
  /** Making one takes far longer than using it, and lists use them for every card. */
  readonly #formatters = new Map<string, Formatter>();
  /** With the profile options that name it: they are long, and the same until the next login. */
  #corporateCurrency: { readonly code: string | null; readonly options: string | undefined } | undefined;

  static getInstance(): FormattingService {
    return Runtime.current.get(FormattingService);
  }

  /** In the currency that the company counts in. */
  formatCurrency(value: unknown): string {
    return this.formatCurrencyOfCode(value, this.#findCurrency());
  }

  /** What stands beside amounts in that currency: its signs and its code. */
  getCurrencyNames(): readonly string[] {
    const currency = this.#findCurrency();
    if (!currency) return [];
    return (['code', 'symbol', 'narrowSymbol'] as const).flatMap((currencyDisplay) =>
      new Intl.NumberFormat(Config.getLocale(), { style: 'currency', currency, currencyDisplay })
        .formatToParts(0)
        .flatMap(({ type, value }) => (type === 'currency' ? value : [])),
    );
  }

  /** Whole amounts go without a fraction. */
  formatCurrencyOfCode(value: unknown, currency: string | null | undefined): string {
    return this.#formatNumber(value, {
      trailingZeroDisplay: 'stripIfInteger',
      ...(currency && { style: 'currency', currency }),
    });
  }

  /** Of a fraction: 0.35 is 35%. */
  formatPercent(value: unknown): string {
    return this.#formatNumber(value, { style: 'percent', maximumFractionDigits: 2 });
  }

  formatPercentInt(value: unknown): string {
    return this.#formatNumber(value, { style: 'percent' }, 100);
  }

  formatDate(value: unknown): string {
    return this.#formatMoment(value, { dateStyle: 'medium' });
  }

  formatDateTime(value: unknown): string {
    return this.#formatMoment(value, { dateStyle: 'medium', timeStyle: 'short' });
  }

  formatFullDateTime(value: unknown): string {
    return this.#formatMoment(value, { dateStyle: 'full', timeStyle: 'short' });
  }

  formatAppointmentLongDate(value: unknown): string {
    return this.#formatMoment(value, { dateStyle: 'long' });
  }

  formatAppointmentHour(value: unknown): string {
    return this.#formatMoment(value, { timeStyle: 'short' });
  }

  formatDateAsMonthYear(value: unknown): string {
    return this.#formatMoment(value, { month: 'long', year: 'numeric' });
  }

  /** By name from yesterday to tomorrow. */
  formatDateRelative(value: unknown): string {
    return this.#withMoment(value, (moment) => {
      const days = daysBetween(new Date(), moment);
      if (Math.abs(days) > 1) return this.formatDate(value);
      return capitalize(this.#formatter(Intl.RelativeTimeFormat, { numeric: 'auto' }).format(days, 'day'));
    });
  }

  /** To stand after a label: "4 min. ago". */
  formatDateTimeRelatively(value: unknown): string {
    return this.#withMoment(value, (moment) => {
      const distance = distanceOf(moment, new Date());
      const options = { numeric: 'auto', style: 'short' } as const;
      return distance ? this.#formatter(Intl.RelativeTimeFormat, options).format(...distance) : this.formatDate(value);
    });
  }

  formatPrimaryFlag(value: unknown, label: string): string {
    return isYes(value) ? say('labels.PRIMARY_OF', label) : '';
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

  /** The server sends long texts in an encoded form. */
  formatAttachment(value: unknown): string {
    return typeof value === 'string' ? decodeBase64(value) : '';
  }

  encodeBase64(text: string): string {
    return encodeBase64(text);
  }

  decodeBase64(text: string): string {
    return decodeBase64(text);
  }

  /** The form in which fields hold a time: that of the wall clock. */
  dateToLocalISO(value: string | number | Date): string {
    return toLocalIso(toMoment(value));
  }

  /** Since a day; less than 0 for one to come. */
  getNumberOfDays(value: string | number | Date): number {
    return daysBetween(toMoment(value), new Date());
  }

  /** "Company news" and "company_news" as "companyNews". */
  toCamelCase(text: string): string {
    const [first = '', ...others] = text
      .toLowerCase()
      .split(/[^\p{L}\p{N}]+/u)
      .filter(Boolean);
    return first + others.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join('');
  }

  #findCurrency(): string | null {
    const options = getUserInfo('ProfileOptions');
    if (!this.#corporateCurrency || this.#corporateCurrency.options !== options) {
      this.#corporateCurrency = { code: getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY'), options };
    }
    return this.#corporateCurrency.code;
  }

  #formatNumber(value: unknown, options: Intl.NumberFormatOptions, divisor = 1): string {
    const number = typeof value === 'string' && value.trim() ? Number(value) : value;
    if (typeof number !== 'number') return '';
    if (Number.isNaN(number)) throw new Error('The value is no number');
    return this.#formatter(Intl.NumberFormat, options, Config.getLocale()).format(number / divisor);
  }

  #formatMoment(value: unknown, options: Intl.DateTimeFormatOptions): string {
    const withClock = options.timeStyle ? { ...options, hourCycle: readHourCycle() } : options;
    return this.#withMoment(value, (moment) => this.#formatter(Intl.DateTimeFormat, withClock).format(moment));
  }

  #withMoment(value: unknown, format: (moment: Date) => string): string {
    const isMoment = typeof value === 'string' || typeof value === 'number' || value instanceof Date;
    return isMoment && value !== '' ? format(toMoment(value)) : '';
  }

  #formatter<const Options extends object, Kind extends Formatter>(
    kind: new (locale: string, options: Options) => Kind,
    options: Options,
    locale = getTextLocale(),
  ): Kind {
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
 * As the server has written it, unless the user has changed the number since. Else with the country in front, where the
 * number can stand behind one: a leading zero is for calls at home.
 */
function formatPhone(value: unknown, formatted: unknown, country: unknown): string {
  if (!value) return '';
  const number = String(value);
  const written = formatted ? String(formatted) : '';
  const [withoutExtension = ''] = written.split(/[a-z#,;]/i);
  if (written && digitsOf(withoutExtension).endsWith(digitsOf(number).replace(/^0+/, ''))) return written;
  return country && !/^[+0]/.test(number) ? `+${String(country).replace(/^\+/, '')} ${number}` : number;
}
