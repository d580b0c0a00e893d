import type { JsonObject } from '../route.ts';
import { amountSlots } from './amounts.ts';
import { toAnalysis } from './analysis.ts';
import { dateSlots } from './dates.ts';
import { forms } from './forms.ts';
import { type Names, nameSlots, noNames } from './names.ts';
import { compile, type Found } from './notation.ts';
import { numberSlots } from './numbers.ts';
import { phrases } from './phrases.ts';
import { Sentence } from './sentence.ts';
import { correctSpelling } from './spelling.ts';
import { findUnsupported } from './supportedFilters.ts';
import { textSlots } from './texts.ts';
import { timeSlots } from './times.ts';
import { UserTime } from './userTime.ts';
import { vocabulary } from './vocabulary.ts';
import { toWords, type Word } from './words.ts';

const slots = {
  ...numberSlots,
  ...dateSlots,
  ...timeSlots,
  ...amountSlots,
  ...nameSlots,
  ...textSlots,
  ...vocabulary,
  ...phrases,
};

const readers = forms.flatMap(([intent, phrasesOfIntent]) =>
  phrasesOfIntent.map((phrase) => [intent, compile(`[{opening}] (${phrase}) [{closing}]`)] as const),
);

interface Interpretation {
  readonly intent: string;
  readonly found: readonly Found[];
}

interface Result {
  readonly interpretation?: Interpretation;
  /** Range of the words without a meaning. */
  readonly unknown: readonly [from: number, to: number];
}

/** Finds the first form that matches the whole sentence. */
function interpret(sentence: Sentence): Result {
  const { words } = sentence;
  let unsupported: Found | undefined;
  for (const [intent, read] of readers) {
    for (const { end, found } of read(sentence, 0)) {
      if (end < words.length) continue;
      const condition = findUnsupported(intent, found);
      if (!condition) return { interpretation: { intent, found }, unknown: [0, 0] };
      unsupported ??= condition;
    }
  }
  return { unknown: unsupported ? [unsupported.from, unsupported.to] : [sentence.lastFailure, words.length] };
}

/** Names as few words as possible: those without which the sentence would have a meaning. */
function findUnknownWords(sentence: Sentence, names: Names, [from, to]: Result['unknown']): string {
  const { text, words } = sentence;
  // Something is missing, as in "show me deals over".
  if (from >= words.length) return text.trim();
  for (let end = from + 1; end < to; end++) {
    const others = [...words.slice(0, from), ...words.slice(end)];
    if (interpret(new Sentence(text, names, slots, others)).interpretation) return sentence.textOf(from, end);
  }
  return sentence.textOf(from, to);
}

/**
 * Simulates a company's assistant service. Returns the intent of a sentence, and the records, fields, dates and names in
 * it. If the whole sentence has no meaning, returns the unknown words instead.
 */
export function understand(text: string, time = new UserTime(new Date()), names: Names = noNames): JsonObject {
  const read = (words: readonly Word[]) => {
    const sentence = new Sentence(text, names, slots, words);
    return { sentence, ...interpret(sentence) };
  };
  const words = toWords(text);
  const plain = read(words);
  const { sentence, interpretation } = plain.interpretation ? plain : read(correctSpelling(words));
  if (interpretation) return toAnalysis(sentence, interpretation.intent, interpretation.found, time);
  const unknownWords = [findUnknownWords(plain.sentence, names, plain.unknown)];
  return { query: text, unknownWords, entityMatches: {}, fullEntityMatches: {} };
}
