import { knownWords } from './notation.ts';
import type { Names } from './values/names.ts';
import { pause, type Word } from './words.ts';

const usualWords = (
  'account accounts customer customers contact contacts opportunity opportunities appointment appointments meeting ' +
  'meetings reminder company companies pipeline create schedule remind today tomorrow yesterday monday tuesday ' +
  'wednesday thursday friday saturday sunday january february september october november december'
).split(' ');

/** Returns the number of letters that have to be changed, added, removed or swapped with the next one. */
function distance(one: string, other: string): number {
  let row = Array.from({ length: other.length + 1 }, (_, index) => index);
  let previousRow = row;
  for (const [at, letter] of [...one].entries()) {
    const next = [at + 1];
    for (const [index, each] of [...other].entries()) {
      const changed = (row[index] ?? 0) + (each === letter ? 0 : 1);
      const isSwapped = at > 0 && index > 0 && each === one[at - 1] && letter === other[index - 1];
      const swapped = isSwapped ? (previousRow[index - 1] ?? 0) + 1 : changed;
      next.push(Math.min(changed, swapped, (row[index + 1] ?? 0) + 1, (next[index] ?? 0) + 1));
    }
    [previousRow, row] = [row, next];
  }
  return row[other.length] ?? 0;
}

/** Reduces a name to its sound, so that "Martha" and "Marta", or "O'Keefe" and "O'Keeffe", are the same. */
const soundOf = (word: string): string =>
  word
    .replaceAll('ph', 'f')
    .replace(/sz?|z/g, 's')
    .replace(/ck?|q/g, 'k')
    .replace(/ey|ie|y/g, 'i')
    .replace(/(?<=.)h|e$/g, '')
    .replace(/(.)\1+/g, '$1');

/** From this length on, hardly any two names differ by a single letter. */
const minClearLength = 7;

/**
 * Returns the only word in a customer's name that differs by one letter. Short words must sound the same, or be a person's
 * name with two letters swapped: Gerald isn't Gerard, and Breda isn't "Bread".
 */
export function findNameWord(word: string, { spellings, phrases }: Names): string | undefined {
  if (word.length < 5 || knownWords.has(word) || spellings.has(word)) return undefined;
  const isSwapped = (each: string) =>
    [...each].toSorted().join('') === [...word].toSorted().join('') && phrases.contacts?.includes(` ${each} `) === true;
  // Daniela isn't Daniel.
  const isClear = (each: string) => word.length >= minClearLength && each.at(-1) === word.at(-1);
  const isSame = (each: string) => isClear(each) || soundOf(each) === soundOf(word) || isSwapped(each);
  const [only, other] = [...spellings.keys()].filter(
    (each) => Math.abs(each.length - word.length) <= 1 && distance(word, each) === 1 && isSame(each),
  );
  return other ? undefined : only;
}

/** Longest part of a sentence that speakers repeat: "what was I, what was I supposed to do" */
const maxRepeated = 3;

/** Removes words that are said again after a pause. "Tralee Cider, cider cooling" has a company and its deal. */
export function removeRepetitions(text: string, words: readonly Word[]): readonly Word[] {
  const isUpperCase = ({ from }: Word) => /^\p{Lu}/u.test(text.slice(from));
  const canBeRepeated = (word: Word, next: Word) =>
    word.text === next.text &&
    (isUpperCase(next) || (knownWords.has(word.text) && (word.from === 0 || !isUpperCase(word))));
  const isRepeated = (at: number, length: number) =>
    pause.test(text.slice(words[at + length - 1]?.to, words[at + length]?.from)) &&
    words.slice(at, at + length).every((word, index) => {
      const next = words[at + length + index];
      return next !== undefined && canBeRepeated(word, next);
    });
  const lengths = Array.from({ length: maxRepeated }, (_, index) => index + 1);
  const repeated = words.flatMap((_, at) =>
    lengths.flatMap((length) => (isRepeated(at, length) ? words.slice(at, at + length) : [])),
  );
  return words.filter((word) => !repeated.includes(word));
}

const days = 'tomorrow monday tuesday wednesday thursday friday saturday'.split(' ');

/** Corrects misspelled days. In a new task, they'd end up in its subject. */
export const correctDays = (words: readonly Word[]): readonly Word[] =>
  words.map((word) => {
    const isKnown = word.text.length < 5 || knownWords.has(word.text) || days.includes(word.text);
    const day = isKnown
      ? undefined
      : days.find((each) => distance(word.text, each) <= (each.length > 7 ? 2 : 1) && !word.text.endsWith('s'));
    return day ? { ...word, text: day } : word;
  });

/** Corrects misspelled names and usual words, as in "my acounts". */
export const correctSpelling = (words: readonly Word[], names: Names): readonly Word[] =>
  words.map((word) => {
    const maxChanges = word.text.length > 8 ? 2 : 1;
    const isKnown = usualWords.includes(word.text) || knownWords.has(word.text);
    const isTypo = (usual: string) => word.text.length > 4 && distance(word.text, usual) <= maxChanges;
    const text = (isKnown ? undefined : usualWords.find(isTypo)) ?? findNameWord(word.text, names);
    return text ? { ...word, text } : word;
  });
