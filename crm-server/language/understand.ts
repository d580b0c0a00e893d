import type { JsonObject } from '../route.ts';
import { toAnalysis } from './analysis.ts';
import { forms, phrases } from './forms/index.ts';
import { compile, type Found } from './notation.ts';
import { Sentence } from './sentence.ts';
import { correctSpelling } from './spelling.ts';
import { addressSlots } from './values/addresses.ts';
import { amountSlots } from './values/amounts.ts';
import { dateSlots } from './values/dates.ts';
import { type Names, nameSlots, noNames } from './values/names.ts';
import { numberSlots } from './values/numbers.ts';
import { textSlots } from './values/texts.ts';
import { timeSlots } from './values/times.ts';
import { UserTime } from './values/userTime.ts';
import { vocabulary } from './values/vocabulary.ts';
import { toWords, type Word } from './words.ts';

const slots = {
  ...numberSlots,
  ...dateSlots,
  ...timeSlots,
  ...amountSlots,
  ...addressSlots,
  ...nameSlots,
  ...textSlots,
  ...vocabulary,
  ...phrases,
};

const readers = forms.flatMap(([intent, ways]) =>
  ways.map((phrase) => [intent, compile(`[{opening}] (${phrase}) [{closing}]`)] as const),
);

interface Interpretation {
  readonly intent: string;
  readonly found: readonly Found[];
}

/** Finds the first phrase that matches the whole sentence. */
function interpret(sentence: Sentence): Interpretation | undefined {
  for (const [intent, read] of readers) {
    const reading = read(sentence, 0).find(({ end }) => end === sentence.words.length);
    if (reading) return { intent, found: reading.found };
  }
  return undefined;
}

/** Returns as few words as possible: those without which the sentence would have a meaning. */
function findUnknownWords({ text, words, names, lastFailure, secondRequest }: Sentence): string {
  const textOf = (from: number, to: number) => text.slice(words[from]?.from, words[to - 1]?.to);
  if (secondRequest !== undefined) return textOf(secondRequest, words.length);
  const hasMeaningWithout = (from: number, to: number) =>
    interpret(new Sentence(text, names, slots, [...words.slice(0, from), ...words.slice(to)])) !== undefined;
  for (const length of [1, 2, 3, 4]) {
    const starts = [lastFailure, ...words.keys()].filter((from) => from + length <= words.length);
    const from = starts.find((start) => hasMeaningWithout(start, start + length));
    if (from !== undefined) return textOf(from, from + length);
  }
  // If only the end is missing, as in "show me deals over", no word is unknown.
  return lastFailure < words.length ? textOf(lastFailure, words.length) : text.trim();
}

/**
 * Simulates a company's assistant service. Returns the intent of a sentence, and the records, fields, dates and names in
 * it. If the whole sentence has no meaning, returns the unknown words instead.
 */
export function understand(text: string, time = new UserTime(new Date()), names: Names = noNames): JsonObject {
  const toSentence = (words: readonly Word[]) => new Sentence(text, names, slots, words);
  const words = toWords(text);
  const sentence = toSentence(words);
  const interpretation = interpret(sentence) ?? interpret(toSentence(correctSpelling(words)));
  if (interpretation) return toAnalysis(sentence, interpretation.intent, interpretation.found, time);
  return { query: text, unknownWords: [findUnknownWords(sentence)], entityMatches: {}, fullEntityMatches: {} };
}
