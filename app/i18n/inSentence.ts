import { Config } from 'kxs/kxconfig';

/** For the middle of a sentence. A name with more capitals than its first, such as an abbreviation, keeps them. */
export const inSentence = (label = ''): string =>
  /^\p{Lu}\P{Lu}*$/u.test(label) && !Config.getLocale().startsWith('de') ? label.toLowerCase() : label;
