import { filterFieldOf, readDays, readTime } from './analysis.ts';
import { forms, phrases } from './forms/index.ts';
import { compile, type Found } from './notation.ts';
import { type Context, Sentence } from './sentence.ts';
import { addressSlots } from './values/addresses.ts';
import { type Amount, amountSlots } from './values/amounts.ts';
import { calendarSlots } from './values/dates/calendar.ts';
import { daySlots } from './values/dates/days.ts';
import { hourSlots } from './values/dates/hours.ts';
import { periodSlots } from './values/dates/periods.ts';
import { rangeSlots } from './values/dates/ranges.ts';
import type { ReadSpan } from './values/dates/readSpan.ts';
import { fullNameSlots } from './values/fullNames.ts';
import { type ListValue, listValueSlots } from './values/listValues.ts';
import { type Name, nameSlots } from './values/names.ts';
import { newNameSlots } from './values/newNames.ts';
import { numberSlots } from './values/numbers.ts';
import { reportTextSlots } from './values/reportTexts.ts';
import { restTextSlots } from './values/restTexts.ts';
import { shiftSlots } from './values/shifts.ts';
import { textSlots } from './values/texts.ts';
import { timeSlots } from './values/times.ts';
import { type TypedRecord, vocabulary } from './values/vocabulary.ts';
import type { Word } from './words.ts';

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

const readers = forms.flatMap(([intent, ways]) =>
  ways.map((phrase) => [intent, compile(`[{opening}] (${phrase}) [{closing}]`)] as const),
);

/** Returns the role of a value in a record. A record has only one value in each role. */
function roleOf({ slot, value }: Found): string | undefined {
  if (slot === 'parent' || slot === 'customer') {
    const { resources } = value as Name;
    return resources.includes('accounts') ? 'company' : 'person';
  }
  if (slot === 'thisRecord') {
    const { resources = ['accounts'] } = value as TypedRecord;
    return resources.includes('accounts') ? 'company' : undefined;
  }
  if (slot === 'pronoun') return value === 'there' ? 'company' : undefined;
  if (slot === 'listValue') return (value as ListValue).field;
  if (['open', 'completed', 'canceled', 'won', 'lost'].includes(slot)) return 'state';
  if (slot === 'day' || slot === 'period' || slot === 'partOfDay') return 'days';
  return ['amount', 'town', 'county', 'email', 'phoneNumber', 'clock', 'exactTime', 'length'].includes(slot)
    ? slot
    : undefined;
}

/** Returns when a day or time begins. Without a word such as "last", weekdays are ahead. */
function startOf(each: Found, found: readonly Found[], time: Context['time']): number {
  if (roleOf(each) === 'days') return readDays(each, [each], time).startDate;
  const isTime = ['clock', 'exactTime', 'delay'].includes(each.slot);
  return isTime && found.every((other) => roleOf(other) !== 'days' || isToday(other, time))
    ? readTime(each, found, time)
    : 0;
}

const isToday = (each: Found, time: Context['time']) =>
  readDays(each, [each], time).startDate >= time.dayAway(0).startDate;

/** Returns whether values exclude each other. */
function isContradiction(intent: string, found: readonly Found[], { time }: Context): boolean {
  const has = (slot: string, value?: unknown) =>
    found.some((each) => each.slot === slot && (value === undefined || each.value === value));
  const isIn = (names: readonly string[], each: Found) =>
    found.some(({ slot, from, to }) => names.includes(slot) && from <= each.from && each.to <= to);
  // The user's own text and the new values of a change can be about others.
  const own = found.filter((each) => !isIn(['text', 'message', 'new'], each));
  const roles = own.flatMap((each) => roleOf(each) ?? []).filter((role) => role !== 'amount');
  // "Deals over 50k with a probability over 75" have a value for each field.
  const amountFields = own.flatMap((each) => (each.slot === 'amount' ? [filterFieldOf(each, own)] : []));
  const days = own.filter((each) => roleOf(each) === 'days');
  const today = time.dayAway(0).startDate;
  const isAhead = ({ value }: Found) => (value as ReadSpan)(time, true).startDate >= today;
  const isOver = ({ value }: Found) => (value as ReadSpan)(time, false).endDate < today;
  // Reports are about visits that are over, and only questions are about both.
  const isReported =
    has('next', 'last') ||
    days.some((each) => readDays(each, found, time).startDate < time.now.getTime() || has('past'));
  const isBoth = has('type', 'appointments') && has('type', 'callReports');
  const isQuestion = /^(?:Get|Count|Filter)/.test(intent);
  const types = found.flatMap(({ slot, value }) => (slot === 'type' ? [value as string] : []));
  const isForeign = ({ slot, value }: Found) =>
    slot === 'listValue' && types.length > 0 && !types.some((type) => (value as ListValue).resources.includes(type));
  const isEmail = ({ slot, value }: Found) => slot === 'listValue' && (value as ListValue).text === 'Email';
  const isNew = intent === 'Create Sales Records';
  const isReport = isNew && has('type', 'callReports');
  const isPlan = isNew && !isReport;
  const isPlaceOfText = ({ slot, from }: Found) =>
    slot === 'town' &&
    found.some((each) => each.slot === 'text' && each.to === from - 1 && !isIn(['type'], each)) &&
    !found.some((each) => each.slot === 'located');
  const isSmallAmount = ({ slot, value }: Found) =>
    slot === 'endAmount' && !(value as Amount).scale && (value as Amount).number <= 24;
  const hasNewTime = found.some((each) => isIn(['new'], each) && ['clock', 'exactTime'].includes(each.slot));
  const isCustomer = (each: Found) =>
    each.slot === 'record' &&
    !isIn(['new'], each) &&
    (each.value as Name).resources.every((type) => type === 'contacts' || type === 'accounts');
  const isOfNoCustomer = ({ slot, value }: Found) =>
    slot === 'parent' && !(value as Name).resources.some((type) => type === 'accounts' || type === 'contacts');
  const isNamed = ['accounts', 'contacts', 'opportunities', 'leads'].some((type) => has('type', type));
  return (
    new Set(roles).size < roles.length ||
    new Set(amountFields).size < amountFields.length ||
    own.some(isForeign) ||
    // In "a meeting about the boiler at the plant", the place is a part of the text.
    (isNew && !isNamed && own.some(isPlaceOfText)) ||
    // Only appointments and reports have a place.
    (isNew && has('type', 'tasks') && has('town')) ||
    // Only these have several contacts.
    (has('companion') && !has('type', 'appointments') && !has('type', 'callReports')) ||
    // Only tasks can be left from last week.
    (has('rest') && has('type', 'appointments') && days.some(isOver)) ||
    (has('unqualified', 'new') && days.length > 0) ||
    // "Mark all my tasks as done"
    (has('all') && !isQuestion) ||
    (isNew && isNamed && found.filter(({ slot }) => slot === 'text').length > 1) ||
    // In "log a call with Gerard about the delivery in January", the month belongs to the text.
    (isReport && (has('period') || days.some((each) => readDays(each, found, time).startDate > time.now.getTime()))) ||
    // "A visit to Kerrigan on Thursday, they want a quote" is planned. Only "log" or a verb would make it a report.
    found.some((each) => isIn(['begun'], each) && startOf(each, found, time) > time.now.getTime()) ||
    (isBoth && !(isReported && isQuestion)) ||
    // Appointments take place on a day, and not by then.
    (has('deadline') && has('type', 'appointments')) ||
    (isPlan && (days.some(isOver) || (types[0] === 'leads' && days.length > 0))) ||
    // In "he didn't answer, log it", the reason is the report.
    (has('reason') && (isReport || !/^(?:Call|Send|Create|Update)/.test(intent))) ||
    // After "move it", "from 2 to 3" is a time.
    (intent === 'Filter Sales Records' && found.some(isSmallAmount)) ||
    // "Draft an email to Gerard"
    (isPlan && has('type', 'appointments') && own.some(isEmail)) ||
    // Customers have no time: "put Helen in for Tuesday" is a new appointment. But "the one with Helen" has.
    (intent === 'Update Sales Records' &&
      hasNewTime &&
      !has('type') &&
      !has('pronoun', 'one') &&
      found.some(isCustomer)) ||
    // Deals don't belong to others, so "deals for compressors" have this word in their names.
    (isQuestion && (has('type', 'opportunities') || has('type', 'leads')) && own.some(isOfNoCustomer)) ||
    // "Yes" and a change also save the record.
    (has('agree') && !/^(?:Call|Send)/.test(intent)) ||
    // "Ronan too" repeats a request, whichever that was.
    (has('also') && /^(?:Reply|Filter)/.test(intent)) ||
    // "My last meeting next week" isn't known yet.
    (has('next', 'last') && days.some((each) => each.slot !== 'day' && isAhead(each)))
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
