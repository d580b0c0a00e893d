/** Locales supported by the server's speech recognition. */
export const RecognitionLocale = {
  DE_DE: 'de-de',
  EN_AU: 'en-au',
  EN_GB: 'en-gb',
  EN_IN: 'en-in',
  EN_US: 'en-us',
  ES_ES: 'es-es',
  FR_FR: 'fr-fr',
  HI_IN: 'hi-in',
  IT_IT: 'it-it',
  PT_BR: 'pt-br',
} as const;
export type RecognitionLocale = (typeof RecognitionLocale)[keyof typeof RecognitionLocale];

/** Case-sensitive: callers must convert the text to lower case first. */
export const isValidLocale = (text: string): text is RecognitionLocale =>
  Object.values<string>(RecognitionLocale).includes(text);

const locales = Object.values<string>(RecognitionLocale);

/**
 * Returns the locale for recognizing speech in a language, preferably one of the user's own locales. Undefined if the
 * server doesn't support the language.
 */
export function recognitionLocaleFor(language: string, preferred: readonly string[] = []): string | undefined {
  if (isValidLocale(language)) return language;
  const isInLanguage = (locale: string) => locale.split('-')[0] === language;
  const preferredLocale = preferred
    .map((locale) => locale.toLowerCase())
    .find((locale) => isInLanguage(locale) && isValidLocale(locale));
  return preferredLocale ?? locales.findLast(isInLanguage);
}
