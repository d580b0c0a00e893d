import { readDays } from './analysis.ts';
import { forms, phrases } from './forms/index.ts';
import { compile, type Found } from './notation.ts';
import { type Context, Sentence } from './sentence.ts';
import { addressSlots } from './values/addresses.ts';
import { amountSlots } from './values/amounts.ts';
import { dateSlots, type ReadSpan } from './values/dates.ts';
import { fullNameSlots } from './values/fullNames.ts';
import { listValueSlots } from './values/listValues.ts';
import { type Name, nameSlots } from './values/names.ts';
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
  ...fullNameSlots,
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

/** Returns whether values exclude each other. */
function isContradiction(intent: string, found: readonly Found[], { time }: Context): boolean {
  const has = (slot: string, value?: unknown) =>
    found.some((each) => each.slot === slot && (value === undefined || each.value === value));
  const isNew = ({ from }: Found) => found.some((each) => each.slot === 'new' && each.from <= from && from < each.to);
  const days = found.filter((each) => (each.slot === 'day' || each.slot === 'period') && !isNew(each));
  const today = time.dayAway(0).startDate;
  const isAhead = ({ value }: Found) => (value as ReadSpan)(time, true).startDate >= today;
  const isOver = ({ value }: Found) => (value as ReadSpan)(time, false).endDate < today;
  const isInText = ({ from, to }: Found) =>
    found.some((each) => each.slot === 'text' && each.from <= from && to <= each.to);
  const isCompany = (each: Found) =>
    each.slot === 'parent' && !isInText(each) && (each.value as Name).resources.includes('accounts');
  // Reports are about visits that are over, and only questions are about both.
  const isReported =
    has('next', 'last') || days.some((each) => readDays(each, found, time).startDate < today || has('past'));
  const isBoth = has('type', 'appointments') && has('type', 'callReports');
  const isQuestion = /^(?:Get|Count|Filter)/.test(intent);
  const isPlan = intent === 'Create Sales Records' && !has('type', 'callReports');
  return (
    days.length > 1 ||
    (isBoth && !(isReported && isQuestion)) ||
    found.filter(({ slot }) => slot === 'amount').length > 1 ||
    // In "new lead Cold storage for Kerrigan", only one of them is the customer.
    (isPlan && (has('type', 'leads') || has('type', 'opportunities')) && found.filter(isCompany).length > 1) ||
    // Appointments take place on a day, and not by then.
    (has('deadline') && has('type', 'appointments')) ||
    (isPlan && days.some(isOver)) ||
    // "My last meeting today" can still be ahead, but for the app, the last one is over.
    (has('next', 'last') && days.some(isAhead))
  );
}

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
    const reading = read(sentence, 0).find(
      ({ end, found }) => end === words.length && !isContradiction(intent, found, context),
    );
    if (reading) return { sentence, intent, found: reading.found };
  }
  return { sentence, found: [] };
}
