import { filterFieldOf, readDays, readTime } from './analysis.ts';
import type { Found } from './notation.ts';
import type { Context } from './sentence.ts';
import type { Amount } from './values/amounts.ts';
import type { ReadSpan } from './values/dates/readSpan.ts';
import type { ListValue } from './values/listValues.ts';
import type { Name } from './values/names.ts';
import type { TypedRecord } from './values/vocabulary.ts';

type Time = Context['time'];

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

const isClock = ({ slot }: Found) => slot === 'clock' || slot === 'exactTime';

/** Whether only appointments and tasks can have a value. */
const isOfAppointment = (each: Found) =>
  isClock(each) || roleOf(each) === 'days' || ['shift', 'duration', 'canceled'].includes(each.slot);

/** Whether a name is a customer's. Deals and leads can have the same name. */
const isCustomer = ({ resources }: Name) =>
  resources.some((type) => type === 'contacts' || type === 'accounts') &&
  !resources.some((type) => type === 'tasks' || type === 'appointments');

const hasDuplicates = (values: readonly unknown[]) => new Set(values).size < values.length;

/** Possible meaning of a sentence, with the questions that several rules ask about it. */
class Meaning {
  /** True for a new record: either a call report, or something else. */
  readonly isNew: boolean;
  readonly isReport: boolean;
  readonly isPlan: boolean;
  readonly isQuestion: boolean;
  /** The types of records that the sentence names. */
  readonly types: readonly string[];
  /** All values except those in the user's own text, and the new values of a change. These can be about others. */
  readonly own: readonly Found[];
  readonly days: readonly Found[];

  constructor(
    readonly intent: string,
    readonly found: readonly Found[],
    readonly time: Time,
  ) {
    this.isNew = intent === 'Create Sales Records';
    this.isQuestion = /^(?:Get|Count|Filter)/.test(intent);
    this.types = found.flatMap(({ slot, value }) => (slot === 'type' ? [value as string] : []));
    this.isReport = this.isNew && this.types.includes('callReports');
    this.isPlan = this.isNew && !this.isReport;
    this.own = found.filter((each) => !this.isIn(['text', 'message', 'new'], each));
    this.days = this.own.filter((each) => roleOf(each) === 'days');
  }

  has(slot: string, value?: unknown): boolean {
    return this.found.some((each) => each.slot === slot && (value === undefined || each.value === value));
  }

  isAbout(...types: readonly string[]): boolean {
    return types.some((type) => this.types.includes(type));
  }

  /** Whether a value is a part of another one in these slots. */
  isIn(slots: readonly string[], each: Found): boolean {
    return this.found.some(({ slot, from, to }) => slots.includes(slot) && from <= each.from && each.to <= to);
  }

  beginsEarlier(each: Found): boolean {
    return readDays(each, this.found, this.time).startDate < this.time.now.getTime();
  }

  beginsLater(each: Found): boolean {
    return readDays(each, this.found, this.time).startDate > this.time.now.getTime();
  }

  /** Whether days are over, even if a word such as "last" is missing. */
  isOver({ value }: Found): boolean {
    const { endDate, fromList } = (value as ReadSpan)(this.time, false);
    // "The day before" depends on the conversation.
    return !fromList && endDate < this.time.dayAway(0).startDate;
  }

  isAhead({ value }: Found): boolean {
    return (value as ReadSpan)(this.time, true).startDate >= this.time.dayAway(0).startDate;
  }

  /** Returns when a day or time begins. Without a word such as "last", weekdays are ahead. */
  startOf(each: Found): number {
    const { found, time } = this;
    const isTodayOrLater = (day: Found) => readDays(day, [day], time).startDate >= time.dayAway(0).startDate;
    if (roleOf(each) === 'days') return readDays(each, [each], time).startDate;
    const isTime = isClock(each) || each.slot === 'delay';
    return isTime && found.every((other) => roleOf(other) !== 'days' || isTodayOrLater(other))
      ? readTime(each, found, time)
      : 0;
  }
}

type Rule = (meaning: Meaning) => boolean;

const rules: readonly Rule[] = [
  // A record has only one customer, one state and so on.
  ({ own }) => hasDuplicates(own.flatMap((each) => roleOf(each) ?? []).filter((role) => role !== 'amount')),

  // "Deals over 50k with a probability over 75" have a value for each field.
  ({ own }) => hasDuplicates(own.flatMap((each) => (each.slot === 'amount' ? [filterFieldOf(each, own)] : []))),

  // Values of another type of record.
  ({ own, types }) =>
    types.length > 0 &&
    own.some(
      ({ slot, value }) => slot === 'listValue' && !types.some((type) => (value as ListValue).resources.includes(type)),
    ),

  // Only appointments and reports have several contacts.
  (meaning) => meaning.has('companion') && !meaning.isAbout('appointments', 'callReports'),

  // Appointments take place on a day, and not by then.
  (meaning) => meaning.has('deadline') && meaning.isAbout('appointments'),

  // Only tasks can be left from last week.
  (meaning) =>
    meaning.has('rest') && meaning.isAbout('appointments') && meaning.days.some((each) => meaning.isOver(each)),

  (meaning) => meaning.has('unqualified', 'new') && meaning.days.length > 0,

  // "My last meeting next week" isn't known yet.
  (meaning) => meaning.has('next', 'last') && meaning.days.some((each) => each.slot !== 'day' && meaning.isAhead(each)),

  // Reports are about visits that are over, and only questions are about both.
  (meaning) => {
    const isPast = (each: Found) => meaning.has('past') || meaning.beginsEarlier(each);
    const isReported = meaning.has('next', 'last') || meaning.days.some(isPast);
    const isBoth = meaning.isAbout('appointments') && meaning.isAbout('callReports');
    return isBoth && !(isReported && meaning.isQuestion);
  },

  // "Last Friday's visit" is that of last Friday, and not the last one of next Friday.
  ({ found, days }) =>
    found.some(
      ({ slot, value, from, to }) =>
        slot === 'next' && value === 'last' && to === from + 1 && days.some((day) => day.from === to),
    ),

  // "Mark all my tasks as done"
  (meaning) => meaning.has('all') && !meaning.isQuestion,

  // Deals don't belong to others, so "deals for compressors" have this word in their names.
  (meaning) =>
    meaning.isQuestion &&
    meaning.isAbout('opportunities', 'leads') &&
    meaning.own.some(
      ({ slot, value }) =>
        slot === 'parent' && !(value as Name).resources.some((type) => type === 'accounts' || type === 'contacts'),
    ),

  // After "move it", "from 2 to 3" is a time.
  ({ intent, found }) =>
    intent === 'Filter Sales Records' &&
    found.some(({ slot, value }) => slot === 'endAmount' && !(value as Amount).scale && (value as Amount).number <= 24),

  // In "a meeting about the boiler at the plant", the place is a part of the text.
  (meaning) =>
    meaning.isNew &&
    !meaning.isAbout('accounts', 'contacts', 'opportunities', 'leads') &&
    !meaning.has('located') &&
    meaning.own.some(
      ({ slot, from }) =>
        slot === 'town' &&
        meaning.found.some((each) => each.slot === 'text' && each.to === from - 1 && !meaning.isIn(['type'], each)),
    ),

  // Only appointments and reports have a place.
  (meaning) => meaning.isNew && meaning.isAbout('tasks') && meaning.has('town'),

  // Tasks have no time: "remind me to call Gerard after the meeting"
  (meaning) => meaning.isAbout('tasks') && meaning.has('afterMeeting'),

  // "Coffee after the measurements": the service doesn't know when these end.
  (meaning) =>
    meaning.isPlan &&
    meaning.isAbout('appointments') &&
    !meaning.found.some(isClock) &&
    meaning.found.some(
      ({ slot, value }) => slot === 'text' && /\b(?:before|after) (?:the|my|our|his|her|their) /i.test(String(value)),
    ),

  // Records with a name have no other text.
  (meaning) =>
    meaning.isNew &&
    (meaning.types.length === 0 || meaning.isAbout('accounts', 'contacts', 'opportunities', 'leads')) &&
    meaning.found.filter(({ slot }) => slot === 'text').length > 1,

  // Overdue records are never due later.
  (meaning) => meaning.isQuestion && meaning.has('overdue') && meaning.days.some((each) => meaning.isAhead(each)),

  // Only reports are about the past.
  (meaning) => meaning.isPlan && meaning.days.some((each) => meaning.isOver(each)),

  // New leads have no day.
  (meaning) => meaning.isPlan && meaning.types[0] === 'leads' && meaning.days.length > 0,

  // "Draft an email to Gerard"
  (meaning) =>
    meaning.isPlan &&
    meaning.isAbout('appointments') &&
    meaning.own.some(({ slot, value }) => slot === 'listValue' && (value as ListValue).text === 'Email'),

  // In "log a call with Gerard about the delivery in January", the month belongs to the text.
  (meaning) => meaning.isReport && (meaning.has('period') || meaning.days.some((each) => meaning.beginsLater(each))),

  // "A visit to Kerrigan on Thursday, they want a quote" is planned. Only "log" or a verb would make it a report.
  (meaning) =>
    meaning.found.some((each) => meaning.isIn(['begun'], each) && meaning.startOf(each) > meaning.time.now.getTime()),

  // In "he didn't answer, log it", the reason is the report.
  (meaning) => meaning.has('reason') && (meaning.isReport || !/^(?:Call|Send|Create|Update)/.test(meaning.intent)),

  // Customers have no time or amount of their own: "put Helen in for Tuesday" is a new appointment, and "move Helen to Tuesday" is about one with
  // her. But "the one with Helen" has.
  (meaning) =>
    meaning.intent === 'Update Sales Records' &&
    meaning.types.length === 0 &&
    !meaning.has('pronoun', 'one') &&
    meaning.found.some(
      (each) =>
        (isOfAppointment(each) || (each.slot === 'amount' && !meaning.has('field'))) && meaning.isIn(['new'], each),
    ) &&
    meaning.found.some(
      (each) => each.slot === 'record' && !meaning.isIn(['new'], each) && isCustomer(each.value as Name),
    ),

  // "Yes" and a change also save the record.
  (meaning) => meaning.has('agree') && !/^(?:Call|Send)/.test(meaning.intent),

  // "I'm visiting Eoin on Friday now" moves a visit, but doesn't say which one.
  (meaning) => meaning.isPlan && meaning.isAbout('appointments') && meaning.has('replaces') && meaning.days.length > 0,

  // "Same time next week too" is a second appointment, unlike "move that one to Friday, too".
  (meaning) =>
    meaning.intent === 'Update Sales Records' &&
    meaning.has('also') &&
    meaning.own.every(({ slot }) => slot === 'new' || slot === 'also') &&
    meaning.found.some((each) => roleOf(each) === 'days' || isClock(each)),

  // "Ronan too" repeats a request, whichever that was.
  (meaning) => meaning.has('also') && /^(?:Reply|Filter)/.test(meaning.intent),
];

/** Returns whether the values that a phrase has found exclude each other, so that the user must mean something else. */
export function isContradiction(intent: string, found: readonly Found[], { time }: Context): boolean {
  const meaning = new Meaning(intent, found, time);
  return rules.some((applies) => applies(meaning));
}
