import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { toInstant } from '../../../util/dates.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { FullMatch, IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../../language/entities.ts';
import {
  describesSomething,
  findIgnoredWords,
  includes,
  type Span,
  type SpokenPart,
  spanOf,
} from '../../language/ignoredWords.ts';
import { BotLovProvider } from '../../language/lovs.ts';
import { hasWordStart, isSameName, singularOf } from '../../language/phrases.ts';
import { findOrdinal } from '../../transform/selection.ts';
import { lengthPattern } from './lengths.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, FIELD_VALUE_ENTITY, VK_PRONOUNS, VK_RECORD_NAME } =
  BotEntity;

/** A name, date or amount that the user wants in a record. */
export interface SpokenValue {
  readonly entity: string;
  readonly words: string;
  readonly value: unknown;
}

const changeEntities = [DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY, FIELD_VALUE_ENTITY];

/** Matches a weekday without words such as "next". */
export const weekdayPattern =
  /^(?:mon|tue(?:s|sday)?|wed(?:s|nesday)?|thu(?:rs|r|rsday)?|fri|sat|sun|(?:mon|fri|satur|sun)day)$/i;

const startOfDay = (moment: number) => new Date(moment).setHours(0, 0, 0, 0);

/** Whether a date in the record is in the period that the user said, or has that time of day. */
function hasDate(
  texts: readonly string[],
  { entity, words }: SpokenValue,
  value: Readonly<Record<string, unknown>>,
): boolean {
  const { date, startDate = date, endDate = startDate } = value;
  if (typeof startDate !== 'number' || typeof endDate !== 'number') return true;
  if (entity === TIME_ENTITY) {
    const clockOf = (moment: number) => new Date(moment).toTimeString().slice(0, 5);
    const clock = clockOf(startDate);
    return texts.some((text) => text.includes(clock) || (text.length > 10 && clockOf(toInstant(text)) === clock));
  }
  const moments = texts.map(toInstant);
  // If the record has a date in the next week, "no, Wednesday" means the Wednesday of that week.
  const isWeekday = weekdayPattern.test(words);
  const weekdayOf = (moment: number) => new Date(moment).getDay();
  return moments.some(
    (moment) =>
      (startOfDay(startDate) <= moment && startOfDay(moment) <= endDate) ||
      (isWeekday && weekdayOf(moment) === weekdayOf(startDate)),
  );
}

/** Whether a record belongs to a customer. */
export const hasCustomer = (row: Row): boolean => refersToAny(row, ['contacts', 'accounts']);

function refersToAny(row: Row, types: readonly string[]): boolean {
  const references = row.getDefinition().getTypeDefinition().getReferences();
  return types.some((type) => row.get(references.get(type)?.sourceKey ?? ''));
}

export function isInRecord(row: Row, spoken: SpokenValue): boolean {
  const { entity, words, value } = spoken;
  // The text of a task contains the "him" in "ring him", but without a customer, it doesn't say who that is.
  if (entity === VK_PRONOUNS) return hasCustomer(row) || (/^them$/i.test(words) && refersToAny(row, ['leads']));
  const values = Object.values(row.currentValues);
  const texts = values.filter((each) => typeof each === 'string');
  // The text of a task can contain "the day before", but without a date, it doesn't say which day that is.
  if (entity === DATE_ENTITY && !isObject(value)) return texts.some((each) => /^\d{4}-\d\d-\d\d/.test(each));
  const text = texts.filter((each) => Number.isNaN(toInstant(each))).join('\n');
  if (text.toLowerCase().includes(words.toLowerCase())) return true;
  // Leads store phone numbers without the zero, or in parts.
  const digits = /^[\d\s()+-]{3,}$/.test(words) ? words.replace(/\D/g, '').replace(/^0/, '') : '';
  if (digits.length > 1 && values.some((each) => /^\d{6,}$/.test(String(each)) && String(each).includes(digits)))
    return true;
  if (entity === VK_RECORD_NAME) return words.split(/\s+/).every((word) => hasWordStart(text, word));
  if (!isObject(value)) return false;
  // "Move it to the next day" depends on the record's own date.
  if (!row.isNewRow() && /^(?:(?:the )?(?:next|following) day|the (?:following week|(?:day|week) after))$/i.test(words))
    return true;
  // After a deal, "make it 18" can mean 18,000.
  if (entity === TIME_ENTITY && /^\d+$/.test(words) && values.includes(Number(words) * 1000)) return true;
  if (entity === FIELD_VALUE_ENTITY) return row.get(String(value.attribute)) === value.code;
  if (entity === NUMBER_ENTITY) {
    const number = Number(value.number);
    // "Sorry, it's 65" can mean 65,000, and "5k more" or "5% more" changes the amount by that.
    const isDifference = ([name, each]: [string, unknown]) => {
      const earlier = Number(row.getSnapshot()?.[name]);
      const difference = typeof each === 'number' ? Math.abs(each - earlier) : Number.NaN;
      return difference === number || (number > 0 && Math.abs((difference / earlier) * 100 - number) < 0.01);
    };
    return (
      values.some((each) => [1, 1000].some((factor) => Number(each) === number * factor)) ||
      Object.entries(row.currentValues).some(isDifference)
    );
  }
  return hasDate(texts, spoken, value);
}

/**
 * Whether the record only contains a word because it's also part of another name. In "a customer Bantry Bay Foods in
 * Bantry", the town isn't stored.
 */
function isOnlyInName(row: Row, words: string, names: readonly SpokenValue[]): boolean {
  const longerNames = names.filter((other) => other.words.length > words.length && hasWordStart(other.words, words));
  const texts = Object.values(row.currentValues).filter((value) => typeof value === 'string');
  const found = texts.filter((text) => hasWordStart(text, words));
  return found.length > 0 && found.every((text) => longerNames.some((name) => isSameName(name.words, text)));
}

type PlacedValue = SpokenValue & SpokenPart;

function toPart(row: Row, entity: string, match: FullMatch, value: unknown): PlacedValue {
  const spoken = { entity, words: match.originalString.trim(), value };
  return { ...spoken, ...spanOf(match), isUsed: isInRecord(row, spoken) };
}

/** Returns the dates, amounts and other values in an utterance, and whether the record contains them. */
export function readValues(row: Row, answer: IBotResponse): readonly PlacedValue[] {
  const entities = constructBotEntities(answer, true);
  return changeEntities.flatMap((entity) =>
    matchesOf(entities, entity).map((match, index) => toPart(row, entity, match, valuesOf(entities, entity)[index])),
  );
}

/** Matches the words that say to which field a phone number belongs, as in "office 061 555 123". */
export const kindOfNumber = /\b(?:office|work|landline|direct|tel)\.?(?: (?:phone|number|line|is))*:? (?=[\d+(])/i;

/** Returns the first match of a pattern. */
export function findSpan(pattern: RegExp, text: string): Span | undefined {
  const match = pattern.exec(text);
  return match ? { from: match.index, to: match.index + match[0].length } : undefined;
}

/** Matches the name of a field before its value, as in "budget 12k". Only the value counts. */
export const fieldLabel = /^(?:budget|rank|value|amount|revenue|status|source|stage|industry|probability)$/i;

/** Returns a function that tells whether one of the records contains a word, or another trace of it. */
function createWordTest(rows: readonly Row[], query: string) {
  const values = rows.flatMap(({ currentValues }) => Object.entries(currentValues));
  // Also contains new child items, such as the address of a new company.
  const text = values.map(([, value]) => (isObject(value) ? JSON.stringify(value) : value)).join('\n');
  const spans = [findOrdinal(query, 1), findSpan(lengthPattern, query), findSpan(kindOfNumber, query)];
  const isFiller = (word: string) =>
    fieldLabel.test(word) || (!/^(?:want|need)s$/i.test(word) && !describesSomething(singularOf(word)));
  return (word: string, position: number) =>
    hasWordStart(text, word) ||
    isFiller(word) ||
    (/^there$/i.test(word) && rows.some(hasCustomer)) ||
    spans.some((span) => span && includes(span, position)) ||
    // "A private task"
    values.some(([name, value]) => value === true && hasWordStart(name, word));
}

/**
 * Finds the parts of an utterance that the record doesn't contain, so that the answer can mention them. For changes of
 * a record, which have no `request`, these are only dates, amounts and other values.
 */
export function findIgnoredValues(
  row: Row,
  answer: IBotResponse,
  request?: BotQueryRequest,
): readonly (SpokenValue & Span)[] {
  const { query } = answer;
  const entities = constructBotEntities(answer, true);
  // The assistant service takes all words that it doesn't know for names. In "a deal for Dunmore Bakery, oven room
  // cooling", only the first part is one.
  const words = request ? matchesOf(entities, VK_RECORD_NAME) : [];
  const names = words
    .flatMap((match) =>
      [...match.originalString.matchAll(/[^,\s][^,]*/g)].map(({ 0: name, index }) => {
        const beginOffset = match.beginOffset + index;
        const part = { ...match, originalString: name, beginOffset, endOffset: beginOffset + name.length };
        return toPart(row, VK_RECORD_NAME, part, name);
      }),
    )
    .filter(({ words: name }) => /^\p{Lu}/u.test(name) && describesSomething(name));
  // The customer "harrington's bakery" may not exist.
  const { resource, utterance } = (hasCustomer(row) && request?.botResource?.context) || {};
  const parts = [
    ...readValues(row, answer),
    ...names.map((name) => {
      // The name by which a related record was found can be misspelled.
      if (resource && name.words === utterance) return { ...name, isUsed: true };
      if (!name.isUsed || !isOnlyInName(row, name.words, names)) return name;
      // Adds the "in" of "in Bantry", so that the words differ from the name in the record.
      const [preposition = ''] = /\p{L}+\s+$/u.exec(query.slice(0, name.from)) ?? [];
      return { ...name, from: name.from - preposition.length, isUsed: false };
    }),
  ];
  const hasWord = createWordTest([row], query);
  // "The head distiller" is stored by name.
  const isOwner = (word: string) => resource !== undefined && hasWordStart(utterance ?? '', word);
  const ignored = findIgnoredWords(
    query,
    parts,
    (word, position) => !request || isOwner(word) || hasWord(word, position),
  );
  return ignored.map(({ from, to }) => {
    const value = parts.find((part) => part.from === from && part.to === to);
    const spoken = query.slice(from, to).trim();
    return { from, to, entity: value?.entity ?? VK_RECORD_NAME, words: spoken, value: value?.value ?? spoken };
  });
}

/** Endings of the words below. "Sixty" and "office" aren't among them, although they begin with "six" and "off". */
const endings = '(?:e|es|s|ed|d|t|ing|er|y|ied|ies|(\\p{L})(?:ed|ing))?';
const createWordPattern = ({ source }: RegExp) => new RegExp(`${source}${endings}$`, 'iu');

/** Words that only ask for the form. "Complete the first one" isn't such a request. */
const editWords = createWordPattern(
  /^(?:edit|chang|updat|correct|modify|adjust|mov|reschedul|postpon|open|details?|form|time|date|one|first|second|third|last|next)/i,
);

/** Words that say how a record changes. */
const changeWords = createWordPattern(
  /^(?:wait|hold|hang|sorry|running|mov|push|shift|bring|pull|reschedul|postpon|delay|chang|updat|edit|correct|cancel|complet|finish|done|tick|cross|rais|lower|increas|reduc|drop|cut|knock|bump|add|win|won|los|qualif|retir|reject|back|forward|out|off|up|down|earlier|later|longer|shorter|more|less|extend|shorten|long|instead|not|no|old|than|after|before|until|till|day|week|month|year|morning|afternoon|evening|status|stage|amount|value|revenue|budget|price|rank|open|clos|job|title|address|first|last|next|following|other|another|one|two|three|four|five|six|same|time|mean|rather)/i,
);

/** Words of a reply about a new record that aren't values. The number in "three freezers" is one. */
const replyWords = createWordPattern(
  /^(?:wait|hold|hang|sorry|actually|already|instead|rather|better|maybe|perhaps|let|leav|until|till|mean|expect|no|not|nope|chang|mov|push|shift|bring|pull|put|mak|say|clos|long|last|today|out|back|up|down|off|day|date|time|job|title|amount|value|revenue|budget|price|status|stage|rank|should|there|number|surname|name|spel|wrong|end)/i,
);

const wordsOfKind = { change: changeWords, edit: editWords, reply: replyWords };

/**
 * Finds words in the request for a change that neither the record nor its new values contain, as in "move the site
 * visit with Una to Friday" if the visit is with somebody else.
 */
export async function findUnexplainedWords(
  row: Row,
  changedRow: Row,
  answer: IBotResponse,
  kind: keyof typeof wordsOfKind,
): Promise<readonly (SpokenValue & Span)[]> {
  const { query } = answer;
  const values = readValues(changedRow, answer);
  const earlierValues = readValues(row, answer);
  const hasWord = createWordTest([row, changedRow], query);
  const knownWords = wordsOfKind[kind];
  const choices = await Promise.all(
    Object.entries(changedRow.currentValues).map(async ([name, value]) => {
      const list = await BotLovProvider.getInstance().getLovOf(changedRow, name);
      return list.find(({ LookupCode }) => LookupCode === value)?.Meaning ?? '';
    }),
  );
  // The service knows other words for a value, such as "urgent" for a high priority.
  const entities = constructBotEntities(answer, true);
  const names = matchesOf(entities, VK_RECORD_NAME);
  const meaningOf = (word: string) =>
    String(names.find(({ originalString }) => originalString === word)?.value ?? word);
  const fields = matchesOf(entities, BotEntity.VK_STANDARD_FIELDS).map((match) => ({ ...spanOf(match), isUsed: true }));
  const ignored = findIgnoredWords(
    query,
    // Earlier values can say which record to change.
    [
      ...fields,
      ...values.map((value, index) => ({ ...value, isUsed: value.isUsed || earlierValues[index]?.isUsed === true })),
    ],
    (word, position) =>
      knownWords.test(word) || hasWord(word, position) || hasWordStart(choices.join(' '), meaningOf(word)),
  );
  return ignored.map(({ from, to }) => {
    const words = query.slice(from, to).trim();
    return { from, to, entity: VK_RECORD_NAME, words, value: words };
  });
}
