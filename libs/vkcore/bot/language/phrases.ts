import { foldText } from 'platform';

/** Only English, which is the assistant's only language. */
const irregularSingulars: Readonly<Record<string, string>> = {
  people: 'person',
  children: 'child',
  men: 'man',
  women: 'woman',
  series: 'series',
};

export function singularOf(word: string): string {
  const lower = word.toLowerCase();
  if (irregularSingulars[lower]) return irregularSingulars[lower];
  if (/[^aeiou]ies$/.test(lower)) return `${word.slice(0, -3)}y`;
  if (/(ss|sh|ch|x|z)es$/.test(lower)) return word.slice(0, -2);
  return /[^su]s$/.test(lower) ? word.slice(0, -1) : word;
}

/** Returns the beginning that the singular and the plural of a word share: "compressor", and "batter" of "batteries" */
export function stemOf(word: string): string {
  const singular = singularOf(word);
  if (word.length < 4) return word;
  if (singular.endsWith('y') && !word.endsWith('y')) return singular.slice(0, -1);
  return word.startsWith(singular) ? singular : word;
}

export const collapse = (text: string): string => text.replace(/\s{2,}/g, ' ').trim();

export const escapePattern = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** Finds whole words in any language: no letter or digit may precede or follow them. */
const wholeWords = (phrase: string, flags: string) =>
  new RegExp(`(?<![\\p{L}\\p{N}_])${escapePattern(phrase)}(?![\\p{L}\\p{N}_])`, `u${flags}`);

export const hasWholeWords = (text: string, phrase: string): boolean => wholeWords(phrase, '').test(text);

/**
 * Whether a word or phrase begins at the start of a word, ignoring case and accents: "ois" in Oisín, but not in Róisín.
 */
export const hasWordStart = (text: string, phrase: string): boolean =>
  new RegExp(`(?<![\\p{L}\\p{N}])${escapePattern(foldText(phrase))}`, 'u').test(foldText(text));

/** Removes the first occurrence of a phrase, ignoring case. Only matches whole words. */
export function removePhraseFromSentence(sentence: string | undefined, phrase: string | undefined): string {
  if (!sentence) return '';
  const trimmedPhrase = collapse(phrase ?? '');
  if (!trimmedPhrase) return collapse(sentence);
  const pattern = wholeWords(trimmedPhrase, 'i');
  const isInsideWords = !pattern.test(sentence) && trimmedPhrase.includes(' ');
  return collapse(isInsideWords ? sentence.replace(trimmedPhrase, '') : sentence.replace(pattern, ''));
}

export const removePhrases = (sentence: string, phrases: readonly string[]): string =>
  phrases.reduce(removePhraseFromSentence, sentence);

/** Sorts longer phrases first, so that removing a shorter one doesn't leave parts of them. */
export const longestFirst = (phrases: readonly string[]): readonly string[] =>
  [...phrases].sort((one, other) => other.split(/\s+/).length - one.split(/\s+/).length);
