/** The languages that the server understands when spoken. */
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

/** Callers lower-case the text first. */
export const isValidLocale = (text: string): text is RecognitionLocale =>
  Object.values<string>(RecognitionLocale).includes(text);
