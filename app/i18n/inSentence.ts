import { getTextLocale } from './textLocale.ts';

/** For the middle of a sentence. A name with more capitals than its first, such as an abbreviation, keeps them. */
export const inSentence = (label = ''): string =>
  /^\p{Lu}\P{Lu}*$/u.test(label) && !getTextLocale().startsWith('de') ? label.toLowerCase() : label;
