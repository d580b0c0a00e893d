/*
 * Checks the text that FormattingService makes of dates, amounts, phone numbers and encoded
 * values. Before each test, the setup signs in a user whose company currency is EUR and stops the
 * clock, so relative dates have fixed results. Tables of inputs and expected texts then run
 * through the public methods. User settings, locale and translations are shared state outside the
 * service, so tests that need other values set them before they format.
 */
import { Config } from 'kxs/kxconfig';
import { Translations } from 'kxs/kxtranslation';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { FormattingService } from './formattingService.ts';

useOfflineApp();
let service: FormattingService;

beforeEach(() => {
  const ProfileOptions = 'QHT_COMMON_CORPORATE_CURRENCY:EUR';
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions });
  service = FormattingService.getInstance();
  // Expected texts depend on this local time: 2026 is left out as the current year, and 08:48 is 4
  // minutes ago. March 8 at 23:00 is over 24 hours back, so calendar days count: 10 - 8 gives "2
  // days ago".
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 8, 52) });
});

afterEach(() => vi.useRealTimers());

/**
 * Keeps the names of methods that can be called with one string and return a string.
 * formatMobileNumber drops out because it also requires a record.
 */
type Operation = {
  [Name in keyof FormattingService]: FormattingService[Name] extends (value: string) => string ? Name : never;
}[keyof FormattingService];

it.each<[Operation, string, string]>([
  ['formatCurrency', '1284500', '€1,284,500'],
  ['formatCurrency', '0.5', '€0.50'],
  ['formatPercentInt', '70', '70%'],
  ['formatDate', '2026-03-27', 'Mar 27'],
  ['formatDate', '2025-12-27', 'Dec 27, 2025'],
  ['formatDateTime', '2026-03-27T09:30:00', 'Mar 27, 9:30 AM'],
  ['formatDateTime', '2027-01-05T09:30:00', 'Jan 5, 2027, 9:30 AM'],
  ['formatAppointmentLongDate', '2026-03-27', 'March 27'],
  ['formatAppointmentLongDate', '2027-01-05', 'January 5, 2027'],
  ['formatDateRelative', '2026-03-11', 'Tomorrow'],
  ['formatDateRelative', '2026-03-12', 'Mar 12'],
  ['formatDateTimeRelatively', '2026-03-10T08:48:00', '4 min. ago'],
  ['formatDateTimeRelatively', '2026-03-08T23:00:00', '2 days ago'],
  ['formatDateTimeRelatively', '2026-03-01T23:00:00', 'Mar 1'],
  ['formatDate', '', ''],
  ['formatAttachment', 'eyJub3RlIjoiY2Fmw6kifQ==', '{"note":"café"}'],
  ['formatAttachment', 'Gate', 'Gate'],
  ['toCamelCase', 'Company news', 'companyNews'],
])('%s turns "%s" into "%s"', (operation, value, text) => {
  expect(plainBlanks(service[operation](value))).toBe(text);
});

/**
 * Intl may put no-break blanks between numbers, units and signs, while the tables contain ordinary
 * ones.
 */
const plainBlanks = (text: string) => text.replaceAll(/[\u00a0\u202f]/g, ' ');
const setLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

// Region and language vary separately: with de-DE and "Yes", the amount has German separators, but
// the day is "Tomorrow".
it.each([
  ['de-DE', 'Yes', '1.284.500 €', 'Tomorrow', '27 Mar, 09:05', '4 min ago'],
  ['de-DE', 'Ja', '1.284.500 €', 'Morgen', '27. März, 09:05', 'vor 4 Min.'],
  ['fr-FR', 'Yes', '1 284 500 €', 'Tomorrow', '27 Mar, 09:05', '4 min ago'],
  ['ar-AE', 'Yes', '\u200f1,284,500 €', 'Tomorrow', '27 Mar, 9:05 AM', '4 min. ago'],
  ['ar-EG', 'Yes', '\u200f١٬٢٨٤٬٥٠٠ €', 'Tomorrow', '27 Mar, 9:05 am', '4 min ago'],
  ['en-US', 'Yes', '€1,284,500', 'Tomorrow', 'Mar 27, 9:05 AM', '4 min. ago'],
])(
  'words in formatted values are in the language of the texts (locale %s, "yes" is "%s")',
  async (locale, YES, ...shown) => {
    await setLocale(locale);
    Translations.setBundle({ labels: { YES } });
    try {
      const texts = [
        service.formatCurrency(1284500),
        service.formatDateRelative('2026-03-11'),
        service.formatDateTime('2026-03-27T09:05:00'),
        service.formatDateTimeRelatively('2026-03-10T08:48:00'),
      ];
      expect(texts.map(plainBlanks)).toEqual(shown);
    } finally {
      // Runs even if an expectation fails, so that later tests don't inherit this language or
      // locale.
      Translations.setBundle(undefined);
      await setLocale('en');
    }
  },
);

it.each([
  ['as formatted by the server', '0861234567', '+353 86 123 4567'],
  ['with its country code after the user has changed it', '870000000', '+353 870000000'],
  ['without the last digit if the user has removed it', '086123456', '086123456'],
  ['without a country code if it starts with zero', '0870000000', '0870000000'],
])('shows a phone number %s', (_, MobileNumber, text) => {
  const record = { MobileNumber, MobileCountryCode: '353', FormattedMobileNumber: '+353 86 123 4567' };
  // "0861234567" is compared without its leading zero: 861234567 ends the digits 353861234567, so
  // the server's text is kept. 86123456 doesn't, so the typed number is shown.
  expect(service.formatMobileNumber(MobileNumber, record)).toBe(text);
});

it.each([
  ['HH:mm', /^14:05$/],
  ['h:mm a', /^2:05\sPM$/],
])('formats times with the pattern "%s"', (TimeFormat, text) => {
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', TimeFormat });
  expect(service.formatAppointmentHour('2026-03-27T14:05:00')).toMatch(text);
});

it("uses the currency of the last user's company", () => {
  expect(service.formatCurrency(5)).toBe('€5');
  const ProfileOptions = 'QHT_COMMON_CORPORATE_CURRENCY:USD';
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'lee', ProfileOptions });
  // The service is still the same one. Its cached currency is replaced because the profile options
  // differ from those it was read from.
  expect(service.formatCurrency(5)).toBe('$5');
});

it('converts times from any time zone to local times', () => {
  const local = new Date(2026, 2, 29, 14, 5);
  // Drops the milliseconds and the "Z" and adds an offset without a colon, which toMoment has to
  // complete to "+00:00".
  const instant = `${local.toISOString().slice(0, 19)}+0000`;
  expect(service.dateToLocalISO(instant)).toBe('2026-03-29T14:05:00');
  expect([service.getNumberOfDays('2026-03-01'), service.getNumberOfDays('2026-03-11')]).toEqual([9, -1]);
});
