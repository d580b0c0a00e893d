/*
 * Tries a fixed list of phrase readers on a sentence and returns the intent of the first reading
 * that is accepted, with the values found in it. The slot table and the readers are built once,
 * when the module loads. Each call then wraps its text, words and context in a `Sentence` that
 * also carries the slot table.
 */
import { isContradiction } from './contradictions.ts';
import { forms, phrases } from './forms/index.ts';
import { compile, type Found } from './notation.ts';
import { type Context, Sentence } from './sentence.ts';
import { addressSlots } from './values/addresses.ts';
import { amountSlots } from './values/amounts.ts';
import { askedQuestionSlots } from './values/askedQuestions.ts';
import { calendarSlots } from './values/dates/calendar.ts';
import { daySlots } from './values/dates/days.ts';
import { hourSlots } from './values/dates/hours.ts';
import { periodSlots } from './values/dates/periods.ts';
import { rangeSlots } from './values/dates/ranges.ts';
import { doneErrandSlots } from './values/doneErrands.ts';
import { fullNameSlots } from './values/fullNames.ts';
import { listValueSlots } from './values/listValues.ts';
import { nameSlots } from './values/names.ts';
import { newNameSlots } from './values/newNames.ts';
import { numberSlots } from './values/numbers.ts';
import { reportTextSlots } from './values/reportTexts.ts';
import { restTextSlots } from './values/restTexts.ts';
import { shiftSlots } from './values/shifts.ts';
import { textSlots } from './values/texts.ts';
import { timeSlots } from './values/times.ts';
import { vocabulary } from './values/vocabulary.ts';
import type { Word } from './words.ts';

/**
 * If two groups share a key, the later spread replaces the earlier one, so `phrases` wins over all
 * the others.
 */
const slots = {
  ...numberSlots,
  ...calendarSlots,
  ...daySlots,
  ...periodSlots,
  ...rangeSlots,
  ...hourSlots,
  ...timeSlots,
  ...amountSlots,
  ...addressSlots,
  ...fullNameSlots,
  ...doneErrandSlots,
  ...askedQuestionSlots,
  ...nameSlots,
  ...listValueSlots,
  ...shiftSlots,
  ...textSlots,
  ...restTextSlots,
  ...reportTextSlots,
  ...newNameSlots,
  ...vocabulary,
  ...phrases,
};

/**
 * Flattening keeps the order of `forms` and of the ways within each, so an earlier phrase takes
 * precedence over a later one.
 */
const readers = forms.flatMap(([intent, ways]) =>
  ways.map((phrase) => [intent, compile(`[{opening}] (${phrase}) [{closing}]`)] as const),
);

export interface Interpretation {
  readonly sentence: Sentence;
  /** Undefined if the sentence has no meaning. */
  readonly intent?: string;
  /**
   * Empty if there is no intent.
   */
  readonly found: readonly Found[];
}

/** Finds the first phrase that matches all words. */
export function interpret(text: string, words: readonly Word[], context: Context): Interpretation {
  const sentence = new Sentence(text, words, context, slots);
  for (const [intent, read] of readers) {
    // One phrase can give several readings. With five words, a reading that ends at 4 leaves the
    // last word unread and is passed over. If each reading is too short or contradictory, the loop
    // goes on to the next phrase.
    const reading = read(sentence, 0).find(
      ({ end, found }) => end === words.length && !isContradiction(intent, found, context),
    );
    if (reading) return { sentence, intent, found: reading.found };
  }
  return { sentence, found: [] };
}
