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
