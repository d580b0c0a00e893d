import { Config } from 'kxs/kxconfig';
import { Translations } from 'kxs/kxtranslation';
import { afterEach, expect, it, vi } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { getCurrencyConverter, getDateConverter, getDateTimeConverter } from './converters.ts';

useOfflineApp();

const useLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

afterEach(async () => {
  vi.useRealTimers();
  Translations.setBundle(undefined);
  await useLocale('en');
});

const locales = ['en', 'en-GB', 'de', 'ar', 'ar-EG', 'hi', 'fr', 'ja'];

it.each(
  locales.flatMap((locale) => [
    [locale, 'Yes'],
    [locale, 'Ja'],
  ]),
)('converters parse their own output in the locale "%s" with texts in which "yes" is "%s"', async (locale, YES) => {
  Translations.setBundle({ labels: { YES } });
  const ProfileOptions = 'QHT_COMMON_CORPORATE_CURRENCY:EUR';
  for (const TimeFormat of ['', 'HH:mm', 'h:mm a']) {
    services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', TimeFormat, ProfileOptions });
    await useLocale(locale);
    const [date, dateTime, currency] = [getDateConverter(), getDateTimeConverter(), getCurrencyConverter()];
    expect(date.parse(date.format('2026-02-03'))).toBe('2026-02-03');
    for (const time of ['2026-02-03T14:05:00', '2026-10-11T00:30:00']) {
      expect(dateTime.parse(dateTime.format(time))).toBe(time);
    }
    expect(currency.parse(currency.format(118_000.5))).toBe(118_000.5);
  }
});

it('parses numeric dates with day and month in the order of the locale', async () => {
  const read = (text: string) => getDateConverter().parse(text);
  expect([read('2/3/2026'), read('12/31/26')]).toEqual(['2026-02-03', '2026-12-31']);
  await useLocale('de');
  expect([read('3.2.2026'), read('31.12.26')]).toEqual(['2026-02-03', '2026-12-31']);
});

it.each([
  ['en-GB', ['4 Jan', '4/1', '28 Dec', '28 December']],
  ['en-US', ['Jan 4', '1/4', 'Dec 28', '12/28']],
  ['de', ['4. Jan.', '4.1.', '28. Dez.', '28.12.']],
  ['fr', ['4 janv.', '04/01', '28 déc.', '28/12']],
])('reads dates without a year in the locale "%s": %j', async (locale, texts) => {
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  await useLocale(locale);
  const isDecember = (text: string) => text.includes('28');
  const expected = texts.map((text) => (isDecember(text) ? '2026-12-28' : '2027-01-04'));
  expect(texts.map((text) => getDateConverter().parse(text))).toEqual(expected);
  for (const text of ['4', '31/31', 'soon', '4 Jan x']) expect(() => getDateConverter().parse(text)).toThrow();
  const time = locale === 'en-US' ? '2:05 PM' : '14:05';
  const times = texts.map((text) => getDateTimeConverter().parse(`${text}, ${time}`));
  expect(times).toEqual(expected.map((date) => `${date}T14:05:00`));
  vi.setSystemTime(new Date('2027-01-02T12:00:00Z'));
  expect(getDateTimeConverter().parse(`${texts[2]}, ${time}`)).toBe('2026-12-28T14:05:00');
});

it.each([
  ['Jan 5, 2 PM', '2027-01-05T14:00:00'],
  ['1/5 2pm', '2027-01-05T14:00:00'],
  ['1/5/2028 2pm', '2028-01-05T14:00:00'],
  ['Jan 5, 2028, 2:30 PM', '2028-01-05T14:30:00'],
])('reads "%s" as a time on that day', async (text, expected) => {
  vi.useFakeTimers({ now: new Date('2026-12-30T12:00:00Z'), toFake: ['Date'] });
  await useLocale('en-US');
  expect(getDateTimeConverter().parse(text)).toBe(expected);
});

it("formats dates without month names if the app's texts aren't in the language of the locale", async () => {
  await useLocale('de');
  const write = () => [getDateConverter().format('2026-02-03'), getDateTimeConverter().format('2026-02-03T14:05:00')];
  expect(write()).toEqual(['03.02.2026', '03.02.2026, 14:05']);
  expect(getDateConverter().parse('3. Februar 2026')).toBe('2026-02-03');
  Translations.setBundle({ labels: { YES: 'Ja' } });
  expect(write()).toEqual(['3. Februar 2026', '03.02.2026, 14:05']);
});
