import { knownWords } from './notation.ts';
import type { Names } from './values/names.ts';
import type { Word } from './words.ts';

const typeNames =
  'account accounts customer customers contact contacts opportunity opportunities appointment appointments meeting meetings reminder company companies pipeline'.split(
    ' ',
  );

/** Returns the number of letters that have to be changed, added or removed. */
function distance(one: string, other: string): number {
  let row = Array.from({ length: other.length + 1 }, (_, index) => index);
  for (const [at, letter] of [...one].entries()) {
    const next = [at + 1];
    for (const [index, each] of [...other].entries()) {
      const changed = (row[index] ?? 0) + (each === letter ? 0 : 1);
      next.push(Math.min(changed, (row[index + 1] ?? 0) + 1, (next[index] ?? 0) + 1));
    }
    row = next;
  }
  return row[other.length] ?? 0;
}

/** Returns the only word in a customer's name that differs by one letter, as in "O'Keefe" for "O'Keeffe". */
function findNameWord(word: string, { spellings }: Names): string | undefined {
  if (word.length < 5 || knownWords.has(word) || spellings.has(word)) return undefined;
  const [only, other] = [...spellings.keys()].filter(
    (each) => Math.abs(each.length - word.length) <= 1 && distance(word, each) === 1,
  );
  return other ? undefined : only;
}

/** Corrects misspelled types and names, as in "my acounts". */
export const correctSpelling = (words: readonly Word[], names: Names): readonly Word[] =>
  words.map((word) => {
    const maxChanges = word.text.length > 8 ? 2 : 1;
    const isTypo = (name: string) => word.text.length > 5 && distance(word.text, name) <= maxChanges;
    const name = typeNames.includes(word.text) ? undefined : typeNames.find(isTypo);
    const text = name ?? findNameWord(word.text, names);
    return text ? { ...word, text } : word;
  });
