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

/** Longest part of a sentence that's checked on its own */
const maxUnknownWords = 6;

/** Returns as few words as possible: those without which the sentence would have a meaning. */
function findUnknownWords({ text, words, names, lastFailure, secondRequest }: Sentence): string {
  const textOf = (from: number, to = words.length) => text.slice(words[from]?.from, words[to - 1]?.to);
  if (secondRequest !== undefined) return textOf(secondRequest);
  // In "show my deals and call Gerard", the first request has a meaning of its own.
  const startOfRest = words.findIndex(({ text: word }, at) => {
    const startsClause =
      /^(?:and|then|but)$/.test(word) || /[,;.]/.test(text.slice(words[at - 1]?.to, words[at]?.from));
    return at > 0 && startsClause && interpret(new Sentence(text, names, slots, words.slice(0, at)));
  });
  if (startOfRest > 0) return textOf(startOfRest);
  const ranges = [...words.keys()].flatMap((from) =>
    Array.from(
      { length: Math.min(maxUnknownWords, words.length - from) },
      (_, index) => [from, from + index + 1] as const,
    ),
  );
  // The first word that didn't match is probably one of them.
  const priorityOf = ([from, to]: readonly [number, number]) =>
    from === lastFailure ? 0 : from < lastFailure && lastFailure < to ? 1 : 2;
  const hasMeaningWithout = ([from, to]: readonly [number, number]) => {
    const others = [...words.slice(0, from), ...words.slice(to)];
    const interpretation = interpret(new Sentence(text, names, slots, others));
    // The user's own text could contain all other words.
    return interpretation?.found.every((found) => found.slot !== 'text' || found.to <= from);
  };
  const range = ranges
    .toSorted((one, other) => priorityOf(one) - priorityOf(other) || one[1] - one[0] - other[1] + other[0])
    .find(hasMeaningWithout);
  if (range) return textOf(...range);
  // If only the end is missing, as in "show me deals over", no word is unknown.
  return lastFailure < words.length ? textOf(lastFailure) : text.trim();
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
