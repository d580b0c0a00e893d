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

export const collapse = (text: string): string => text.replace(/\s{2,}/g, ' ').trim();

export const capitalize = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** Capitalizes the words of a name, as in "Celtic fish and ice". */
export const capitalizeWords = (name: string): string =>
  name
    .replace(/(?<![\p{L}\p{N}'’])(?!(?:and|of|(?<=.)the|for|van|von|der|de|ltd)(?!\p{L}))\p{L}/gu, (letter) =>
      letter.toUpperCase(),
    )
    .replace(/(?<!\p{L})(O['’])(\p{Ll})/gu, (_, start: string, letter: string) => start + letter.toUpperCase());

/** Capitalizes a name from speech recognition. Keeps names that already have a capital. */
export const capitalizeName = (name: string): string => (/\p{Lu}/u.test(name) ? name : capitalizeWords(name));

export const escapePattern = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** Finds whole words in any language: no letter or digit may precede or follow them. */
const wholeWords = (phrase: string, flags: string) =>
  new RegExp(`(?<![\\p{L}\\p{N}_])${escapePattern(phrase)}(?![\\p{L}\\p{N}_])`, `u${flags}`);

export const hasWholeWords = (text: string, phrase: string): boolean => wholeWords(phrase, '').test(text);

/** Many people leave out the apostrophe in names such as "O’Keeffe". */
const withoutApostrophes = (text: string): string => text.replaceAll("'", '');

/** Whether two names are the same, ignoring case, accents and apostrophes. */
export const isSameName = (one: string, other: string): boolean =>
  withoutApostrophes(foldText(one)) === withoutApostrophes(foldText(other));

/**
 * Whether a word or phrase begins at the start of a word, ignoring case and accents: "ois" in Oisín, but not in Róisín.
 */
export function hasWordStart(text: string, phrase: string): boolean {
  const [folded, words] = [foldText(text), foldText(phrase)];
  const begins = (whole: string, part: string) =>
    new RegExp(`(?<![\\p{L}\\p{N}])${escapePattern(part)}`, 'u').test(whole);
  return begins(folded, words) || begins(withoutApostrophes(folded), withoutApostrophes(words));
}

/** Whether a text contains a word or its plural, ignoring case and accents. */
export function hasWholeWord(text: string, word: string): boolean {
  const [folded, spoken] = [foldText(text), foldText(word)];
  return hasWholeWords(folded, spoken) || hasWholeWords(folded, `${spoken}s`);
}

/** Removes the first occurrence of a phrase, ignoring case. Doesn't remove a single word from inside a longer one. */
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

/** Puts longer phrases first, because removing a shorter one first could leave parts of them. */
export const longestFirst = (phrases: readonly string[]): readonly string[] =>
  [...phrases].sort((one, other) => other.split(/\s+/).length - one.split(/\s+/).length);

/** Whether a name is another spelling of a word, as "Kowalsky" is of "Kowalski". */
export function isOtherSpelling(word: string, name = ''): boolean {
  const [one, other] = [foldText(word), foldText(name)];
  const isSimilar = one !== other && Math.abs(one.length - other.length) <= 2 && other.startsWith(one.slice(0, 4));
  return isSimilar && one.length > 4 && /^[\p{L}'’-]+$/u.test(one + other);
}

/** Words before the customer whom an activity is about, as in "call Una Sheehan". */
export const contactVerbs =
  'call called ring rang phone phoned text texted message email emailed mail write contact meet met meeting see saw seeing visit visited visiting ask tell thank invite remind chase pay update'.split(
    ' ',
  );
