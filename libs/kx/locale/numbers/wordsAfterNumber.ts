import type { CompactPatterns, LocaleNode } from '../data/localeElements.ts';
import { unifyCharacters } from '../text/unifyCharacters.ts';

/**
 * Words that can follow a number. A currency doesn't change the value of the number, but a word such as "million" does.
 */
export interface WordsAfterNumber {
  readonly currency: readonly string[];
  /** Returns by how many places a word such as "K" or "million" moves the decimal point. */
  getPlacesByWord(): ReadonlyMap<string, number>;
}

const wordForm = (text: string) => unifyCharacters(text).toLowerCase().replaceAll("'", '').trim().replace(/\.$/, '');

const placesByLocale = new WeakMap<LocaleNode, ReadonlyMap<string, number>>();

export function wordsAfterNumber(node: LocaleNode, currency: string | undefined): WordsAfterNumber {
  const code = currency?.toUpperCase() ?? '';
  const { displayName = '', symbol = '' } = node.numbers.currencies[code] ?? {};
  return {
    currency: [displayName, code, symbol].map(wordForm).filter(Boolean),
    getPlacesByWord() {
      const placesByWord = placesByLocale.get(node) ?? readPlacesByWord(node);
      placesByLocale.set(node, placesByWord);
      return placesByWord;
    },
  };
}

/** Reads the words from the compact patterns of the locale, such as "0K" for 1000 and "00K" for 10000. */
function readPlacesByWord({ numbers }: LocaleNode): ReadonlyMap<string, number> {
  const { short, long } = numbers['decimalFormats-numberSystem-latn'] ?? {};
  const placesOf = (patterns: CompactPatterns = {}) =>
    Object.entries(patterns).flatMap(([key, pattern]): (readonly [string, number])[] => {
      const [, zeros = '', word = ''] = /^[^0]*(0+)([^0]*)$/.exec(pattern) ?? [];
      const places = key.indexOf('-') - zeros.length;
      return wordForm(word) ? [[wordForm(word), places]] : [];
    });
  return new Map([...placesOf(long?.decimalFormat), ...placesOf(short?.decimalFormat)]);
}

export interface ScaledNumber {
  readonly text: string;
  readonly places: number;
}

/** Removes the word after a number. Returns undefined if it's unknown how the word changes the number. */
export function removeWordAfterNumber(
  text: string,
  { currency, getPlacesByWord }: WordsAfterNumber,
): ScaledNumber | undefined {
  const plain = currency.reduce(withoutWord, text);
  const [, number = '', word = ''] = /^(.*\d[^\p{L}\d]*)(\p{L}[^\d]*)$/u.exec(plain) ?? [];
  if (!word) return { text: plain, places: 0 };
  const places = getPlacesByWord().get(wordForm(word));
  return places === undefined ? undefined : { text: number, places };
}

function withoutWord(text: string, word: string): string {
  const at = text.toLowerCase().indexOf(word);
  return at < 0 ? text : `${text.slice(0, at)}${text.slice(at + word.length)}`;
}
