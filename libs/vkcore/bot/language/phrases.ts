/** English alone, as the assistant is. */
const irregular: Readonly<Record<string, string>> = {
  people: 'person',
  children: 'child',
  men: 'man',
  women: 'woman',
  series: 'series',
};

export function singularOf(word: string): string {
  const lower = word.toLowerCase();
  if (irregular[lower]) return irregular[lower];
  if (/[^aeiou]ies$/.test(lower)) return `${word.slice(0, -3)}y`;
  if (/(ss|sh|ch|x|z)es$/.test(lower)) return word.slice(0, -2);
  return /[^su]s$/.test(lower) ? word.slice(0, -1) : word;
}

export const collapse = (text: string): string => text.replace(/\s{2,}/g, ' ').trim();

export const escapePattern = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** Words of any language end where no letter or digit follows. */
const wholeWords = (phrase: string, flags: string) =>
  new RegExp(`(?<![\\p{L}\\p{N}_])${escapePattern(phrase)}(?![\\p{L}\\p{N}_])`, `u${flags}`);

export const hasWholeWords = (text: string, phrase: string): boolean => wholeWords(phrase, '').test(text);

/** Without the first place where the phrase stands as whole words, ignoring case. */
export function removePhraseFromSentence(sentence: string | undefined, phrase: string | undefined): string {
  if (!sentence) return '';
  const wanted = collapse(phrase ?? '');
  if (!wanted) return collapse(sentence);
  const pattern = wholeWords(wanted, 'i');
  const isInsideWords = !pattern.test(sentence) && wanted.includes(' ');
  return collapse(isInsideWords ? sentence.replace(wanted, '') : sentence.replace(pattern, ''));
}

export const removePhrases = (sentence: string, phrases: readonly string[]): string =>
  phrases.reduce(removePhraseFromSentence, sentence);

/** Longer phrases first, so that none is left in pieces. */
export const longestFirst = (phrases: readonly string[]): readonly string[] =>
  [...phrases].sort((one, other) => other.split(/\s+/).length - one.split(/\s+/).length);
