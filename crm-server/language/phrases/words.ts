import { findNeededWords } from './neededWords.ts';
import { beginning, letter, toSource, withoutProperties } from './phrases.ts';

/**
 * Words that stand for a value, anywhere in a sentence. The notation is that of `Phrases`, and:
 *
 * - `her <number>`: only the words in angle brackets stand for the value. The others have to be next to them.
 * - `…`: any words
 * - `What is <left>.`: phrases with a capital letter or period are at the beginning or end of the sentence.
 *
 * The first matching phrase counts. There are two special values: `words` stands for the words themselves, and `nothing`
 * keeps words from being found by later phrases.
 */
export type Words = Readonly<Record<string, readonly string[]>>;

export interface FoundWords {
  readonly from: number;
  readonly words: string;
}

/** Finds words in a text. */
export type WordFinder = (text: string) => readonly FoundWords[];

/** Returns a function that finds all matches of a pattern. Unlike `matchAll`, it doesn't compile a copy of the pattern. */
export const createFinder =
  (pattern: RegExp): WordFinder =>
  (text) => {
    const found: FoundWords[] = [];
    pattern.lastIndex = 0;
    for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
      const words = match[0].trim();
      if (words) found.push({ from: match.index + match[0].indexOf(words), words });
      else pattern.lastIndex++;
    }
    return found;
  };

/** Returns a function that finds a pattern, but not inside of words. */
export const wholeWords = (pattern: string): WordFinder =>
  createFinder(new RegExp(`(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`, 'giu'));

const startOfWord = `(?<!${letter})`;

const toContext = (phrase: string): string =>
  phrase
    .split('…')
    .map((part, index) => (index > 0 && part.startsWith(' ') ? startOfWord : '') + toSource(part, true))
    .join('.*');

function toPattern(phrase: string): RegExp {
  const isEnd = phrase.endsWith('.');
  const text = isEnd ? phrase.slice(0, -1) : phrase;
  const [, before = '', words = text, after = ''] = /^(.*?)<(.*)>(.*)$/.exec(text) ?? [];
  const start = /^[^\p{L}{]*\p{Lu}/u.test(text) ? beginning : startOfWord;
  const source =
    // The words come first, because few positions have them.
    `${startOfWord}(?=${toContext(words)})(?<=${start}${toContext(before)})` +
    `${toContext(words)}(?=${toContext(after)}${isEnd ? '[\\s.,!?]*$' : ''})`;
  return new RegExp(withoutProperties(source), 'gi');
}

/** Finds the words of a phrase. Compiles it for the first sentence that can contain it. */
function findPhrase(phrase: string): WordFinder {
  const neededWords = new RegExp(findNeededWords(phrase).join('|'), 'i');
  let find: WordFinder | undefined;
  return (text) => {
    if (!neededWords.test(text)) return [];
    find ??= createFinder(toPattern(phrase));
    return find(text);
  };
}

/** Returns a function that finds the words of phrases. The first phrases count, where several are possible. */
export function findWords(...phrases: readonly string[]): WordFinder {
  const finders = phrases.map(findPhrase);
  return (text) => {
    const found: FoundWords[] = [];
    const isFree = ({ from, words }: FoundWords) =>
      found.every((other) => from >= other.from + other.words.length || from + words.length <= other.from);
    for (const find of finders) found.push(...find(text).filter(isFree));
    return found;
  };
}

export type WordFinders = readonly (readonly [value: string, find: WordFinder])[];

/** Returns a function for each value, in the order of the tables. */
export const findValues = (...tables: readonly Words[]): WordFinders =>
  tables.flatMap((words) => Object.entries(words).map(([value, phrases]) => [value, findWords(...phrases)] as const));
