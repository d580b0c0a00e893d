import { vocabulary } from './slots.ts';

const lengthOf = (words: string) => Math.min(...words.split('/').map(({ length }) => length));

/** Returns the longest part of a text. Parts with slashes are alternatives, of which the shortest counts. */
const longestPart = (text: string): string =>
  text.split(/[^\p{L}\d/]+/u).toSorted((one, other) => lengthOf(other) - lengthOf(one))[0] ?? '';

/**
 * Returns words of which every sentence with this phrase contains one, so that phrases can be skipped quickly. Empty if
 * a sentence doesn't need any of its words.
 */
export function findNeededWords(phrase: string): readonly string[] {
  let text = phrase;
  while (/[[({]/.test(text))
    text = text
      // All forms of "don't" contain "do", and those of "deal(s)" contain "deal".
      .replace(/won't|n't|'\p{L}+|(?<=\p{L})\([\p{L}-]+\)\p{L}*/gu, ' ')
      .replace(/\{(\w+?)\d?\}/g, (_, value: string) => (vocabulary[value] ? `(${vocabulary[value]})` : ' '))
      .replace(/\[[^[\](){}]*\]/g, ' ')
      .replace(/\(([^[\](){}]*)\)/g, (_, group: string) => {
        const words = group.split('|').map(longestPart);
        return words.every(Boolean) ? ` ${words.join('/')} ` : ' ';
      });
  return longestPart(text.replace(/won't|n't|'\p{L}+/gu, ' '))
    .split('/')
    .filter(Boolean);
}
