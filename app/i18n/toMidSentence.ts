import { getTextLocale } from './textLocale.ts';

/**
 * Returns a label for the middle of a sentence. Labels with several capital letters, such as abbreviations, and German
 * labels stay as they are.
 */
export const toMidSentence = (label = ''): string =>
  /^\p{Lu}\P{Lu}*$/u.test(label) && !getTextLocale().startsWith('de') ? label.toLowerCase() : label;
