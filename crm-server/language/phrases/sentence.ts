import { correctSpelling } from '../spelling.ts';
import { amountWords, percentageWords } from '../spokenAmounts.ts';
import { dayInWeekWords, dayWords, durationWords, holidayWords, lengthWords, timeWords } from '../spokenTimes.ts';

const wholeWords = (pattern: string) => new RegExp(`(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`, 'giu');

const today = 'today|tonight|this morning';

/** Values that users can say in many ways. The first ones count, where several are possible. */
const valuePatterns = {
  address: /\S+@\S+\w/giu,
  phone: /(?<![\p{L}\d])(?:\+\d|\(?0)(?:[\s()/-]{0,2}\d){5,}(?!\d)/giu,
  percentage: wholeWords(`(?:\\d+(?:[.,]\\d+)?|${percentageWords})(?:%| percent| per cent)`),
  length: wholeWords(lengthWords),
  /** The "Friday" in "Friday morning". */
  weekday: wholeWords(
    '(?<!\\blast )(?:(?:next|this) )?(?:tomorrow|(?:mon|tues|wednes|thurs|fri|satur|sun)day)(?= (?:morning|afternoon))',
  ),
  pastDay: wholeWords(
    '(?<!\\b(?:from|between) )(?:(?:the day before )?yesterday|last (?:night|week|month|(?:mon|tues|wednes|thurs|fri|satur|sun)day)(?! (?:of|in)\\b))(?: morning| afternoon| evening)?',
  ),
  day: wholeWords(
    `(?!(?:${today})(?! week|\\p{L}))(?:${dayInWeekWords}|${durationWords}|${dayWords}|next (?:week|month)|${holidayWords})`,
  ),
  today: wholeWords(today),
  time: wholeWords(timeWords),
  amount: wholeWords(`(?:${amountWords}|\\d{1,3}(?:[.,]\\d{3})+|\\d{4,})(?: ?euros?)?`),
};
export type ValueType = keyof typeof valuePatterns;

const valueTypes = Object.keys(valuePatterns) as ValueType[];
/** Each value becomes one private character. Its hundreds are the type. */
const firstSign = 0xe000;
const signsPerType = 0x100;

export const signAt = (type: ValueType, index: number) =>
  String.fromCharCode(firstSign + valueTypes.indexOf(type) * signsPerType + index);

/** Returns a pattern of the characters that stand for values of some types. */
export const valuePattern = (...types: readonly ValueType[]): string =>
  `[${types.map((type) => `${signAt(type, 0)}-${signAt(type, signsPerType - 1)}`).join('')}]`;

/**
 * The user's words, prepared for phrases: the spelling is corrected, and each day, time or amount is a single
 * character. So a name can't contain a day, and phrases don't need to know how people say it.
 */
export class Sentence {
  readonly text: string;
  /** For each position in `text`, the one in the original. */
  readonly #positions: number[];

  constructor(readonly original: string) {
    const { text, toOriginal } = correctSpelling(original);
    const positions = Array.from({ length: text.length + 1 }, (_, index) => toOriginal(index));
    let marked = text;
    for (const type of valueTypes) {
      let count = 0;
      for (const { 0: words, index } of [...marked.matchAll(valuePatterns[type])].reverse()) {
        marked = marked.slice(0, index) + signAt(type, count++) + marked.slice(index + words.length);
        positions.splice(index + 1, words.length - 1);
      }
    }
    this.text = marked.toLowerCase();
    this.#positions = positions;
  }

  /** Returns the user's own words between two positions of the text, without a pause after them. */
  wordsBetween(start: number, end: number): string {
    return this.original.slice(this.#positions[start], this.#positions[end]).replace(/^\s+|[\s,;:–-]+$/g, '');
  }
}
