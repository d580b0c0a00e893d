import type { Json, JsonObject } from '../route.ts';
import type { Found } from './notation.ts';
import type { Sentence } from './sentence.ts';
import type { Amount } from './values/amounts.ts';
import type { ReadSpan } from './values/dates/readSpan.ts';
import type { ListValue } from './values/listValues.ts';
import type { Name } from './values/names.ts';
import type { Shift } from './values/shifts.ts';
import { type Clock, momentOf } from './values/times.ts';
import type { Span, UserTime } from './values/userTime.ts';
import type { TypedRecord } from './values/vocabulary.ts';

/** Entities that the app's assistant knows, by slot. The other slots only change how these are read. */
const entities: Readonly<Record<string, string>> = {
  type: 'VK_StandardObjects',
  child: 'VK_StandardChild',
  field: 'VK_StandardFields',
  otherField: 'VK_StandardFields',
  mine: 'VK_Mine',
  open: 'VK_Open',
  rest: 'VK_Open',
  completed: 'VK_Completed',
  canceled: 'VK_Canceled',
  critical: 'VK_Critical',
  won: 'VK_Won',
  lost: 'VK_Lost',
  unqualified: 'VK_Unqualified',
  overdue: 'VK_Overdue',
  next: 'VK_AppointmentNextCurrent',
  recordCount: 'VK_Count',
  followup: 'VK_Followup',
  visit: 'VK_Visit',
  operator: 'VK_Operators',
  pronoun: 'VK_Pronouns',
  thisRecord: 'VK_Pronouns',
  ask: 'VK_RequestType',
  reply: 'Q_YesNo',
  position: 'VK_Ordinal',
  record: 'VK_RecordName',
  parent: 'VK_RecordName',
  companion: 'VK_RecordName',
  customer: 'VK_RecordName',
  listValue: 'VK_ListValue',
  otherValue: 'VK_ListValue',
  town: 'VK_City',
  otherTown: 'VK_City',
  county: 'VK_County',
  otherCounty: 'VK_County',
  text: 'VK_Text',
  message: 'VK_Text',
  mailSubject: 'VK_MailSubject',
  new: 'VK_NewValue',
  nothing: 'VK_Nothing',
  shift: 'VK_Shift',
  duration: 'VK_Shift',
  phoneNumber: 'PHONE_NUMBER',
  email: 'EMAIL',
  day: 'DATE',
  period: 'DURATION',
  partOfDay: 'DURATION',
  clock: 'TIME',
  exactTime: 'TIME',
  endTime: 'TIME',
  length: 'TIME',
  delay: 'TIME',
  amount: 'NUMBER',
  endAmount: 'NUMBER',
};

/** Values that need more than the words in the slot. */
interface Values {
  readonly day: ReadSpan;
  readonly period: ReadSpan;
  readonly partOfDay: ReadSpan;
  readonly clock: Clock;
  readonly exactTime: Clock;
  readonly endTime: Clock;
  readonly half: 'am' | 'pm';
  /** Minutes. */
  readonly length: number;
  readonly delay: number;
  readonly amount: Amount;
  readonly endAmount: Amount;
  /** Field to compare with an amount, as in "with a probability over 75" */
  readonly filterField: string;
  readonly position: number;
  readonly record: Name;
  readonly parent: Name;
  readonly companion: Name;
  readonly customer: Name;
  readonly colleague: Name;
  readonly listValue: ListValue;
  /** "Negotiation" in "deals in proposal or negotiation" */
  readonly otherValue: ListValue;
  readonly thisRecord: TypedRecord;
  readonly shift: Shift;
  readonly duration: Shift;
}

const valuesOf = (found: readonly Found[]): Partial<Values> =>
  Object.fromEntries(found.map(({ slot, value }) => [slot, value]));

const MINUTE = 60 * 1000;

function nameOf(found: Found): Name | undefined {
  const { record, parent, companion, customer, colleague } = valuesOf([found]);
  return record ?? parent ?? companion ?? customer ?? colleague;
}

/** Returns the days that the user's words mean in their sentence. */
export function readDays(found: Found, all: readonly Found[], time: UserTime): Span {
  const { day, period, partOfDay } = valuesOf([found]);
  const isIn = (name: string) =>
    all.some(({ slot, from, to }) => slot === name && from <= found.from && found.from < to);
  const read = (isPast: boolean) => (day ?? period ?? partOfDay)?.(time, isPast) ?? { startDate: 0, endDate: 0 };
  const hasSlot = (...names: readonly string[]) => all.some(({ slot }) => names.includes(slot));
  const isClosed = hasSlot('won', 'lost');
  // In December, "my meetings in November" are over.
  // "How long was the visit on Friday?"
  const wasBefore = hasSlot('was') && !isIn('new');
  const isPast =
    isClosed || wasBefore || isIn('past') || (isIn('near') && read(false).startDate > time.dayAway(6, 'month').endDate);
  const span = read(isPast);
  const { startDate, endDate } = span;
  // "What did I do this week" and "my last visit this week" leave out what is still ahead.
  const has = (name: string, content: string) => all.some(({ slot, value }) => slot === name && value === content);
  // "What's next today" is still ahead.
  const isRest = all.some(({ slot }) => slot === 'rest' || slot === 'ahead') || has('next', 'next');
  // But "my last visit today" can be the last one of the day, and "my last appointment this week" that of the week.
  const isLastVisit = has('next', 'last') && !day && hasSlot('visit', 'field') && !hasSlot('present');
  const isOver = (isIn('past') || isLastVisit) && has('type', 'appointments');
  return {
    ...span,
    startDate: isRest ? Math.max(startDate, time.now.getTime()) : startDate,
    endDate: isOver ? Math.min(endDate, time.now.getTime()) : endDate,
  };
}

/**
 * In "and on Tuesday", only the last list tells whether the day is over. So `past` has the last such day, and the other
 * values are about the next one.
 */
function toDaysValue(found: Found, all: readonly Found[], time: UserTime): JsonObject {
  const toSpan = (span: Span) => ({
    ...span,
    ...(found.slot === 'day' && { date: (span.startDate + span.endDate + 1) / 2 }),
  });
  const span = readDays(found, all, time);
  const past = readDays(found, [{ ...found, slot: 'past' }, ...all], time);
  return { ...toSpan(span), ...(past.startDate !== span.startDate && { past: toSpan(past) }) };
}

/** Returns what a change says about the record's present time, as in "postpone it to 11" and "move it from 10 to 11". */
function readChange(all: readonly Found[], time: UserTime): JsonObject {
  const present = all.find(({ slot }) => slot === 'presentDay' || slot === 'presentTime');
  const isDay = present?.slot === 'presentDay';
  const found = present && { ...present, slot: isDay ? 'day' : 'clock' };
  const [later, earlier] = ['later', 'earlier'].map((name) => all.some(({ slot }) => slot === name));
  return {
    ...(later !== earlier && { direction: later ? 1 : -1 }),
    ...(found && { former: isDay ? toDaysValue(found, [found], time) : { date: readTime(found, [found], time) } }),
  };
}

export function readTime(found: Found, all: readonly Found[], time: UserTime): number {
  const { length, delay } = valuesOf([found]);
  if (delay) return time.now.getTime() + delay * MINUTE;
  const { clock, exactTime, endTime, half } = valuesOf(all);
  const start = clock ?? exactTime ?? { hours: 9, minutes: 0 };
  // In "from 2 to 4pm", both times are in the afternoon.
  const endHalf = endTime && start.hours % 12 <= endTime.hours % 12 ? endTime.half : undefined;
  const startDate = momentOf({ ...start, half: start.half ?? half ?? endHalf }, time);
  // "Log a 20 minute call" is about one that has just ended.
  if (length) return clock || exactTime ? startDate + length * MINUTE : time.now.getTime() - length * MINUTE;
  if (found.slot !== 'endTime' || !endTime) return startDate;
  const endDate = momentOf({ ...endTime, half: endTime.half ?? half }, time);
  return endDate <= startDate && endTime.hours <= 12 ? endDate + 12 * 60 * MINUTE : endDate;
}

/**
 * Says if the user hasn't said whether a time is in the morning or later. "8" is then unclear, and "5" is assumed to be in
 * the afternoon.
 */
function describeHalf({ slot }: Found, all: readonly Found[]): JsonObject {
  const { clock, exactTime, endTime, half } = valuesOf(all);
  const spoken = { clock, exactTime, endTime }[slot];
  if (!spoken || (spoken.half ?? half ?? endTime?.half) || spoken.hours >= 12) return {};
  return spoken.hours < 7 ? { isAfternoonAssumed: true } : { isUnclear: true };
}

/** In "between 1 and 2 million", both numbers are millions. */
function readAmount(found: Found, all: readonly Found[]): number {
  const { amount, endAmount } = valuesOf([found]);
  const { number, scale } = amount ?? endAmount ?? { number: 0 };
  return scale || number >= 1000 ? number : number * (valuesOf(all).endAmount?.scale ?? 1);
}

/** Returns the user's own text with the CRM's spelling of the names in it: "call Gerard" for "call gerard". */
function spellNames({ from, to }: Found, all: readonly Found[], sentence: Sentence): string {
  const start = sentence.words[from]?.from ?? 0;
  const names = all.filter(
    ({ slot, ...each }) => /^(?:parent|colleague)$/.test(slot) && from <= each.from && each.to <= to,
  );
  // Begins with the last name, so that the positions of the others stay the same.
  const spelled = names.reduceRight(
    (text, name) => {
      const [first, last] = [sentence.words[name.from], sentence.words[name.to - 1]];
      return text.slice(0, (first?.from ?? 0) - start) + nameOf(name)?.text + text.slice((last?.to ?? 0) - start);
    },
    sentence.textOf(from, to),
  );
  // "Mr Hanley wants a quote": titles aren't a part of the words. New contacts have no field for them.
  const isContact = all.some(({ slot, value }) => slot === 'type' && value === 'contacts');
  if (isContact) return spelled;
  const [title = ''] = /(?:Mr|Mrs|Ms)\.?\s+$/i.exec(sentence.text.slice(0, start)) ?? [];
  return title + spelled;
}

/** Entities whose value is what the user said. */
const spokenValues = new Set(['VK_Text', 'VK_MailSubject', 'VK_City', 'VK_County', 'VK_RequestType', 'VK_NewValue']);

function toValue(found: Found, all: readonly Found[], words: string, time: UserTime): Json {
  const entityName = entities[found.slot] ?? '';
  const system = { originalString: words, entityName };
  if (entityName === 'DATE' || entityName === 'DURATION')
    return { ...system, ...toDaysValue(found, all, time), ...readChange(all, time) };
  if (entityName === 'TIME') {
    const date = readTime(found, all, time);
    return { ...system, date, hasTime: true, ...describeHalf(found, all), ...readChange(all, time) };
  }
  if (entityName === 'NUMBER') return { ...system, number: readAmount(found, all) };
  if (entityName === 'VK_Shift') {
    const isOver = all.some(({ slot }) => slot === 'was');
    return { ...valuesOf([found]).shift, ...valuesOf([found]).duration, ...(isOver && { isOver }) };
  }
  if (entityName === 'VK_Ordinal') return { number: valuesOf([found]).position ?? 0 };
  if (entityName === 'PHONE_NUMBER' || entityName === 'EMAIL') return { address: words.replace(/[()]/g, '') };
  // The CRM's searches are case-sensitive.
  if (/^(?:town|otherTown|county|otherCounty)$/.test(found.slot) && typeof found.value === 'object')
    return words.replace(/(?<!\p{L})\p{L}/gu, (letter) => letter.toUpperCase());
  const { otherValue, listValue = otherValue } = valuesOf([found]);
  if (entityName === 'VK_ListValue') return listValue?.text ?? words;
  if (entityName === 'VK_RecordName') return nameOf(found)?.text ?? words;
  if (entityName === 'VK_Pronouns') return /^the(?:y|m|ir|se)\b/i.test(words) ? 'PluralPronouns' : 'SingularPronouns';
  return spokenValues.has(entityName) ? words : String(found.value);
}

interface Match extends JsonObject {
  readonly entityName: string;
  readonly beginOffset: number;
  readonly value: Json;
}

/** Returns the field that an amount is about, as in "a probability over 75" and "over 50 employees". */
export function filterFieldOf(amount: Found, all: readonly Found[]): string | undefined {
  const isAmount = ({ slot }: Found) => slot === 'amount' || slot === 'endAmount';
  const range = all.find(({ slot, from }) => slot === 'endAmount' && from > amount.to) ?? amount;
  const contains = (field: Found, each: Found) => field.from <= each.from && each.to <= field.to;
  const isBeside = ({ from, to }: Found) =>
    to > amount.from
      ? from <= range.to
      : !all.some((each) => isAmount(each) && to <= each.from && each.to <= amount.from);
  // In "20k, 60% chance", the words for the field include their amount.
  const isNear = (field: Found) =>
    all.some((each) => isAmount(each) && contains(field, each)) ? contains(field, amount) : isBeside(field);
  const field = all.findLast((each) => each.slot === 'filterField' && isNear(each));
  return field && String(field.value);
}

/** Returns the range and value of each entity, in the order of the sentence. */
function toMatches(sentence: Sentence, found: readonly Found[]): readonly Match[] {
  const { time } = sentence.context;
  const [type] = found.flatMap(({ slot, value }) => (slot === 'type' ? [String(value)] : []));
  const toMatch = (entityName: string, from: number, originalString: string, value: Json, more?: JsonObject): Match => {
    const beginOffset = sentence.words[from]?.from ?? 0;
    return {
      beginOffset,
      endOffset: beginOffset + originalString.length,
      entityName,
      originalString,
      type: entityName,
      value,
      primaryLanguageValue: value,
      canonicalName: typeof value === 'string' ? value : originalString,
      ...more,
    };
  };
  const isIn = (name: string, { from, to }: Found) =>
    found.some((each) => each.slot === name && each.from <= from && to <= each.to);
  // A report's text can mention other people than the one who was visited or called.
  const hasGuest = type === 'callReports' && found.some((each) => each.slot === 'parent' && !isIn('text', each));
  const matches = found.flatMap((each) => {
    const { slot, from, to } = each;
    const entityName = entities[slot];
    // In "log it, he wants it earlier", only the first "it" is about the new report.
    const isInReport = type === 'callReports' && isIn('text', each) && sentence.words[from - 1]?.text !== 'about';
    if (isInReport && slot === 'pronoun' && /^(?:it|this|that)$/.test(sentence.wordsOf(from, to))) return [];
    if (!entityName || (hasGuest && slot === 'parent' && isIn('text', each))) return [];
    const { otherValue, listValue = otherValue, thisRecord } = valuesOf([each]);
    const name = nameOf(each);
    const { resources } = name ?? listValue ?? thisRecord ?? {};
    // In "my deal with Kerrigan for the cold room", the second name is its own.
    const isCustomer = name?.resources.some((each) => each === 'accounts' || each === 'contacts');
    // "Service plan leads" would have this name, even if only opportunities have it.
    const isTopic = slot === 'record' && !isCustomer && (type === 'leads' || type === 'opportunities');
    // In "Kerrigan's deals" and "Kerrigan deals", the name belongs to the customer.
    const isOther = type !== undefined && name?.resources.includes(type) === false && !isTopic;
    const isParent = isOther || slot === 'companion' || (slot === 'parent' && (isCustomer || type === undefined));
    // "Seamus from Kerrigan", but not "a call from Kerrigan"
    const isEmployer =
      isParent && sentence.words[from - 1]?.text === 'from' && found.some(({ to: end }) => end === from - 1);
    const field = listValue?.field ?? (entityName === 'NUMBER' ? filterFieldOf(each, found) : undefined);
    const more = {
      ...(resources && { resources }),
      ...(resources && isParent && { isParent }),
      ...(isEmployer && { isEmployer }),
      ...(field && { field }),
      ...(/^other/.test(slot) && { isAlternative: true }),
    };
    // Messages include their question mark.
    const words = slot === 'message' ? String(each.value) : sentence.textOf(from, to);
    const value = slot === 'text' ? spellNames(each, found, sentence) : toValue(each, found, words, time);
    return [toMatch(entityName, from, words, value, more)];
  });
  const isCovered = (at: number) =>
    found.some(({ slot, from, to }) => from <= at && at < to && slot !== 'new' && entities[slot] !== undefined);
  const stopwords = sentence.words.flatMap(({ text }, at) =>
    isCovered(at) || text === "'s" ? [] : [toMatch('STOPWORDS', at, sentence.textOf(at, at + 1), text)],
  );
  return [...matches, ...stopwords].toSorted((one, other) => one.beginOffset - other.beginOffset);
}

/** Reads a new mobile number as such if the user only says "phone" or "number", unless it's a company's. */
function correctNumberField(sentence: Sentence, found: readonly Found[]): readonly Found[] {
  const isNumber = ({ slot, from }: Found) => slot === 'phoneNumber' && sentence.read('mobileNumber', from).length > 0;
  const isUnnamed = !found.some(({ slot }) => ['record', 'parent', 'type', 'pronoun'].includes(slot));
  const isOfPerson = found.some(
    ({ slot, value, from }) =>
      (slot === 'record' && (value as Name).resources.includes('contacts')) ||
      (slot === 'type' && value === 'contacts') ||
      (slot === 'pronoun' && /^(?:his|her|he|she|him)$/.test(sentence.words[from]?.text ?? '')),
  );
  const isLandline = ({ from, to }: Found) => /office|work|landline|line/.test(sentence.wordsOf(from, to));
  const isUnclear = (each: Found) => each.slot === 'field' && each.value === 'PhoneNumber' && !isLandline(each);
  if (!(isOfPerson || isUnnamed) || !found.some(isNumber)) return found;
  return found.map((each) => (isUnclear(each) ? { ...each, value: 'MobileNumber' } : each));
}

/** Types of records with calls: planned ones, reports, and those that were logged without a report. */
const callTypes = ['appointments', 'callReports', 'interactions'];

/** Slots that say when the records take place. */
const slotsOfTime = ['next', 'ahead', 'rest', 'day', 'period', 'partOfDay'];

/** Lets a question about calls search all types of records with calls, unless it's about planned ones. */
function addLoggedCalls(sentence: Sentence, intent: string, found: readonly Found[]): readonly Found[] {
  const { words } = sentence;
  const report = found.find(({ slot, value }) => slot === 'type' && value === 'callReports');
  const isVisit = found.some(({ slot, value }) => slot === 'type' && value === 'appointments');
  const isCall =
    found.some(({ slot, value }) => slot === 'listValue' && (value as ListValue).text === 'Call') ||
    words.some(({ text }) => /^(?:speak|spoken?|talk(?:ed)?|call(?:ed)?|contact(?:ed)?|ring|phone|touch)$/.test(text));
  if (report && isVisit && isCall) return [...found, { ...report, value: 'interactions' }];

  const at = words.findIndex(({ text }) => text === 'calls');
  const isWord = ({ slot, from, to }: Found) =>
    (slot === 'type' || slot === 'listValue') && from === at && to === at + 1;
  const says = (pattern: RegExp) => words.some(({ text }) => pattern.test(text));
  const isAhead =
    found.some(({ slot }) => slotsOfTime.includes(slot)) ||
    (says(/^(?:have|coming|planned|scheduled)$/) && !says(/^did$/));
  // "Only calls" limits the last list.
  const isLimit = /^Filter/.test(intent) && says(/^(?:only|just)$/);
  const isQuestion = /^(?:Get|Count|Filter)/.test(intent) && found.some(isWord);
  if (!isQuestion || isAhead || isLimit) return found;
  const types = callTypes.map((value) => ({ slot: 'type', value, from: at, to: at + 1 }));
  const calls = sentence.read('appointmentsByValue', at).find(({ end }) => end === at + 1)?.found ?? [];
  return [...found.filter((each) => !isWord(each)), ...types, ...calls];
}

/**
 * Adds the type to a further question that only says it by a value, as in "and customers" and "and visits". These can also
 * be over, like those in the last list.
 */
function addTypeOfValue(sentence: Sentence, intent: string, found: readonly Found[]): readonly Found[] {
  const isFurther = /^Filter/.test(intent) && /^(?:and|any)$/.test(sentence.words[0]?.text ?? '');
  const { from, to } = found[0] ?? { from: 0, to: 0 };
  if (!isFurther || found.length !== 1 || to !== sentence.words.length) return found;
  const words = sentence.wordsOf(from, to);
  const isVisit = words === 'visits' || words === 'meetings';
  const isCustomer = sentence.read('accountsByValue', from).some(({ end }) => end === to);
  const types = isVisit ? ['appointments', 'callReports'] : isCustomer ? ['accounts'] : [];
  const added = types.map((value) => ({ slot: 'type', value, from, to }));
  // A meeting can also be a call.
  const visit = words === 'visits' ? [{ slot: 'visit', value: 'visit', from, to }] : [];
  return [...added, ...(isVisit ? visit : found)];
}

/** Returns the analysis in the format of the app's assistant. */
export function toAnalysis(sentence: Sentence, intent: string, found: readonly Found[]): JsonObject {
  const complete = addTypeOfValue(sentence, intent, correctNumberField(sentence, found));
  const matches = toMatches(sentence, addLoggedCalls(sentence, intent, complete));
  const names = [...new Set(matches.map(({ entityName }) => entityName))];
  // In "half an hour with Gerard at 3", the end of the meeting comes before its start.
  const dateOf = ({ value }: Match) => Number(Object(value).date);
  const groups = names.map((name) => {
    const group = matches.filter(({ entityName }) => entityName === name);
    return [name, name === 'TIME' ? group.toSorted((one, other) => dateOf(one) - dateOf(other)) : group] as const;
  });
  return {
    query: sentence.text,
    entityMatches: Object.fromEntries(groups.map(([name, group]) => [name, group.map(({ value }) => value)])),
    fullEntityMatches: Object.fromEntries(groups),
    intentMatches: { summary: [{ score: 1, intent }] },
  };
}
