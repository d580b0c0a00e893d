import { Config } from 'kxs/kxconfig';
import { Translations } from 'kxs/kxtranslation';

/** Texts are English as long as this is the word for it. */
export const englishYes = 'Yes';

/** As the platform writes it: servers and pages also say "de_DE". */
const getUserLocale = () => Config.getLocale().replaceAll('_', '-');

const english = new Map<string, string>();

/** Writes dates in English words, in the order and by the clock of the locale's region. */
function toEnglish(locale: string): string {
  const { language, region } = new Intl.Locale(locale).maximize();
  if (language === 'en') return locale;
  const beginsWithDay = (name: string) =>
    new Intl.DateTimeFormat(name, { day: 'numeric', month: 'long' }).formatToParts()[0]?.type === 'day';
  const regional = `en-${region}`;
  // Where English has no form of its own for a region, that of the United States steps in.
  const name = beginsWithDay(locale) && !beginsWithDay(regional) ? 'en-001' : regional;
  const { hourCycle } = new Intl.DateTimeFormat(locale, { hour: 'numeric' }).resolvedOptions();
  return `${name}-u-hc-${hourCycle}`;
}

/** Of words in an English text. */
export function getEnglishLocale(): string {
  const locale = getUserLocale();
  const known = english.get(locale) ?? toEnglish(locale);
  english.set(locale, known);
  return known;
}

/**
 * The locale of words that the platform puts into sentences, such as "tomorrow" or "March": they are in the language of the
 * texts around them. Texts are English until there are others for the user's language, among them a word for "Yes".
 */
export function getTextLocale(): string {
  const yes = Translations.getResource('labels.YES') ?? englishYes;
  return yes === englishYes ? getEnglishLocale() : getUserLocale();
}
