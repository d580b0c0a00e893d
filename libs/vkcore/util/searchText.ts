import { foldSearchedText, foldText } from 'platform';
import type { RecordValues } from './values.ts';

/**
 * A phone number as dialed within its country, or with the country's code, which has up to 3 digits. The group contains
 * the digits that both have in common.
 */
const dialedNumber = /(?<!\S)\(?(?:(?:\+|00)(?:[ ()/.-]*\d){3}|0)((?:[ ()/.-]*\d){6,})(?!\S)/g;

/** A phone number without such a prefix, as in the United States. */
const plainNumber = /(?<!\S)\(?\d(?:[ ()/.-]*\d){6,}(?!\S)/g;

/** Quotes and angle brackets around words, as in "Aoife Brennan <aoife@example.com>". */
const marksAroundWords = /(?<!\S)["“”„<]+|[">“”]+(?=[,;]*(?:\s|$))/g;

/** Words in company names that records may lack or write in another way, such as "&" for "and". */
const variableWord = /^(?:&|and|(?:ltd|limited|plc|llc|inc|gmbh|dac|clg)\.?)$/i;

/**
 * Splits search text into words. Omits the zero or "+353" before phone numbers, since records may contain the other,
 * and commas after words, as in "Brennan, Aoife". Puts `separator` between the groups of digits in phone numbers.
 */
function split(text: string, separator: string): readonly string[] {
  const words = text
    .replace(marksAroundWords, ' ')
    .replace(dialedNumber, (_, number: string) => number.replace(/\D+/g, separator))
    .replace(plainNumber, (number) => number.replace(/\D+/g, separator))
    .split(/[,;]*\s+|[,;]+$/)
    .filter(Boolean);
  const distinctiveWords = words.filter((word) => !variableWord.test(word));
  return distinctiveWords.length > 0 ? distinctiveWords : words;
}

/**
 * Splits search text into words for the server. Its records may contain other separators between the digits of phone
 * numbers, so each group of digits is a word.
 */
export const splitSearchText = (text: string): readonly string[] => split(text, ' ');

/**
 * Splits search text into words, normalized for comparing them with records. A phone number is a single word, which
 * must also match texts with separators.
 */
export const toSearchWords = (text: string): readonly string[] => split(foldText(text), '');

/** Whether a word may be a phone number. It must then also match texts with separators between the digits. */
export const isPhoneNumber = (word: string): boolean => /^\+?\d{5,}$/.test(word);

/** Texts that don't belong to the digits of a phone number, such as in "+49 (0)221 123-45". */
export const phoneSeparators: readonly string[] = ['(0)', ' ', '-', '/', '.', '(', ')'];

/** Returns a text for searching it for the word. Omits the separators between digits if the word is a phone number. */
const toSearched = (text: string, word: string) =>
  isPhoneNumber(word) ? phoneSeparators.reduce((rest, separator) => rest.replaceAll(separator, ''), text) : text;

/** Whether a text contains a word of a search. Both must be normalized. */
export const containsWord = (text: string, word: string): boolean => toSearched(text, word).includes(word);

/**
 * Scores how well a record matches. 0 unless it contains every word. Words at the start of its name (the first text)
 * count most, then those elsewhere in the name, then those in other texts.
 */
export function matchText([name, ...others]: readonly unknown[], words: readonly string[]): number {
  const title = foldSearchedText(String(name ?? ''));
  const otherTexts = foldSearchedText(others.map((text) => text ?? '').join('\n'));
  const scores = words.map((word) => {
    const index = toSearched(title, word).indexOf(word);
    if (index < 0) return Number(containsWord(otherTexts, word));
    return index > 0 ? 2 : 3;
  });
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score, 0);
}

/** Whether a record contains every word in at least one of the attributes. */
export const containsWords = (record: RecordValues, attributes: readonly string[], words: readonly string[]): boolean =>
  words.length === 0 ||
  matchText(
    attributes.map((name) => record[name]),
    words,
  ) > 0;
