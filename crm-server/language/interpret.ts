import { forms, phrases } from './forms/index.ts';
import { compile, type Found } from './notation.ts';
import { type Context, Sentence } from './sentence.ts';
import { addressSlots } from './values/addresses.ts';
import { amountSlots } from './values/amounts.ts';
import { dateSlots } from './values/dates.ts';
import { listValueSlots } from './values/listValues.ts';
import { nameSlots } from './values/names.ts';
import { numberSlots } from './values/numbers.ts';
import { shiftSlots } from './values/shifts.ts';
import { textSlots } from './values/texts.ts';
import { timeSlots } from './values/times.ts';
import { vocabulary } from './values/vocabulary.ts';
import type { Word } from './words.ts';

const slots = {
  ...numberSlots,
  ...dateSlots,
  ...timeSlots,
  ...amountSlots,
  ...addressSlots,
  ...nameSlots,
  ...listValueSlots,
  ...shiftSlots,
  ...textSlots,
  ...vocabulary,
  ...phrases,
};

const readers = forms.flatMap(([intent, ways]) =>
  ways.map((phrase) => [intent, compile(`[{opening}] (${phrase}) [{closing}]`)] as const),
);

/** Appointments take place on a day, and not by then. New records have one day and one amount. */
const isContradiction = (intent: string, found: readonly Found[]) => {
  const count = (...names: readonly string[]) => found.filter(({ slot }) => names.includes(slot)).length;
  return (
    (count('deadline') > 0 && found.some(({ value }) => value === 'appointments')) ||
    (intent === 'Create Sales Records' && (count('day', 'period') > 1 || count('amount') > 1))
  );
};

export interface Interpretation {
  readonly sentence: Sentence;
  /** Undefined if the sentence has no meaning. */
  readonly intent?: string;
  readonly found: readonly Found[];
}

/** Finds the first phrase that matches all words. */
export function interpret(text: string, words: readonly Word[], context: Context): Interpretation {
  const sentence = new Sentence(text, words, context, slots);
  for (const [intent, read] of readers) {
    const reading = read(sentence, 0).find(({ end, found }) => end === words.length && !isContradiction(intent, found));
    if (reading) return { sentence, intent, found: reading.found };
  }
  return { sentence, found: [] };
}
