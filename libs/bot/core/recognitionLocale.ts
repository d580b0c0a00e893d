/** The locales that the server's speech recognition supports. */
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

/** Case matters: callers lower-case the text first. */
export const isValidLocale = (text: string): text is RecognitionLocale =>
  Object.values<string>(RecognitionLocale).includes(text);

const locales = Object.values<string>(RecognitionLocale);

/** The locale in which to listen to a user who writes in this language. Undefined when the server doesn't know it. */
export function recognitionLocaleFor(language: string, preferred: readonly string[] = []): string | undefined {
  if (isValidLocale(language)) return language;
  const spoken = (locale: string) => locale.split('-')[0] === language;
  const own = preferred.map((locale) => locale.toLowerCase()).find((locale) => spoken(locale) && isValidLocale(locale));
  return own ?? locales.findLast(spoken);
}
