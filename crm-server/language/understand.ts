import type { JsonObject } from '../route.ts';
import { toAnalysis } from './analysis.ts';
import { interpret } from './interpret.ts';
import { correctDays, correctSpelling } from './spelling.ts';
import { findUnknownWords } from './unknownWords.ts';
import { addApostrophes, type Names, noNames } from './values/names.ts';
import { UserTime } from './values/userTime.ts';
import { toWords } from './words.ts';

/**
 * Simulates a company's assistant service. Returns the intent of a sentence, and the records, fields, dates and names
 * in it. If the whole sentence has no meaning, returns the unknown words instead.
 */
export function understand(text: string, time = new UserTime(new Date()), names: Names = noNames): JsonObject {
  const words = correctDays(addApostrophes(toWords(text), names));
  const context = { names, time };
  const interpretation = interpret(text, words, context);
  const corrected = interpretation.intent ? interpretation : interpret(text, correctSpelling(words, names), context);
  if (corrected.intent) return toAnalysis(corrected.sentence, corrected.intent, corrected.found);
  const unknownWords = [findUnknownWords(interpretation.sentence)];
  return { query: text, unknownWords, entityMatches: {}, fullEntityMatches: {} };
}
