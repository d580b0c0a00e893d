import { Config } from 'kxs/kxconfig';
import { Translations } from 'kxs/kxtranslation';

/** Texts are considered English as long as this is the translation of "labels.YES". */
export const englishYes = 'Yes';

/** Returns the user's locale with hyphens, as the platform needs it. Servers and pages may write "de_DE" instead. */
const getUserLocale = () => Config.getLocale().replaceAll('_', '-');

const englishLocales = new Map<string, string>();

/** Returns a locale for dates in English words, but in the order and with the clock (12 or 24 hours) of the region. */
export function toEnglish(locale: string): string {
  const { language, region } = new Intl.Locale(locale).maximize();
  if (language === 'en') return locale;
  const beginsWithDay = (name: string) =>
    new Intl.DateTimeFormat(name, { day: 'numeric', month: 'long' }).formatToParts()[0]?.type === 'day';
  const regional = `en-${region}`;
  // For regions without an English format, the platform uses that of the United States, which puts the month first.
  const name = beginsWithDay(locale) && !beginsWithDay(regional) ? 'en-001' : regional;
  const { hourCycle } = new Intl.DateTimeFormat(locale, { hour: 'numeric' }).resolvedOptions();
  return `${name}-u-hc-${hourCycle}`;
}

/** Returns the locale for dates in an English text. */
export function getEnglishLocale(): string {
  const locale = getUserLocale();
  const englishLocale = englishLocales.get(locale) ?? toEnglish(locale);
  englishLocales.set(locale, englishLocale);
  return englishLocale;
}

/**
 * Returns the locale for words that the platform generates, such as "tomorrow" or "March". They must match the language
 * of the texts around them. Texts are English until there is a translation for the user's language, which includes a
 * word for "Yes".
 */
export function getTextLocale(): string {
  const yes = Translations.getResource('labels.YES') ?? englishYes;
  return yes === englishYes ? getEnglishLocale() : getUserLocale();
}
