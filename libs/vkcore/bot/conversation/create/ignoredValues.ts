import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { toInstant } from '../../../util/dates.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { FullMatch, IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../../language/entities.ts';
import { hasWordStart, isSameName } from '../../language/phrases.ts';

const {
  DATE_ENTITY,
  TIME_ENTITY,
  DURATION_ENTITY,
  NUMBER_ENTITY,
  FIELD_VALUE_ENTITY,
  VK_PRONOUNS,
  VK_RECORD_NAME,
  VK_STANDARD_OBJECT_ENTITY,
} = BotEntity;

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
function hasCustomer(row: Row): boolean {
  const relationships = row.getDefinition().getTypeDefinition().getRelationships();
  return ['contacts', 'accounts'].some((type) => row.get(relationships.get(type)?.sourceKey ?? ''));
}

export function isInRecord(row: Row, spoken: SpokenValue): boolean {
  const { entity, words, value } = spoken;
  // The text of a task contains the "him" in "ring him", but without a customer, it doesn't say who that is.
  if (entity === VK_PRONOUNS) return hasCustomer(row);
  const values = Object.values(row.currentValues);
  const texts = values.filter((each) => typeof each === 'string');
  // The text of a task can contain "the day before", but without a date, it doesn't say which day that is.
  if (entity === DATE_ENTITY && !isObject(value)) return texts.some((each) => /^\d{4}-\d\d-\d\d/.test(each));
  const text = texts.filter((each) => Number.isNaN(toInstant(each))).join('\n');
  if (text.toLowerCase().includes(words.toLowerCase())) return true;
  if (entity === VK_RECORD_NAME) return words.split(/\s+/).every((word) => hasWordStart(text, word));
  if (!isObject(value)) return false;
  if (entity === FIELD_VALUE_ENTITY) return row.get(String(value.attribute)) === value.code;
  if (entity === NUMBER_ENTITY) return values.some((each) => Number(each) === value.number);
  return hasDate(texts, spoken, value);
}

/**
 * Whether a word of a reply is worth mentioning if it isn't in the new record. The assistant service takes many words for
 * names, such as the "say" in "could we say Wednesday".
 */
function isImportant({ query, ...answer }: IBotResponse, { beginOffset, endOffset, originalString }: FullMatch) {
  const entities = constructBotEntities({ query, ...answer }, true);
  const types = matchesOf(entities, VK_STANDARD_OBJECT_ENTITY);
  const isBeforeType = types.some((type) => /^\s+$/.test(query.slice(endOffset, type.beginOffset)));
  // In "with aoife and ronan", both are names.
  const isCapitalized = (text: string) => /^\p{Lu}/u.test(text);
  const isAfterName = matchesOf(entities, VK_RECORD_NAME).some(
    (name) =>
      !isCapitalized(name.originalString) && /^\s*(?:,|and\b)\s*$/i.test(query.slice(name.endOffset, beginOffset)),
  );
  const isAfterWith = /\bwith\s+$/i.test(query.slice(0, beginOffset));
  return isBeforeType || isAfterName || isAfterWith || originalString.split(/\s+/).some(isCapitalized);
}

interface PlacedValue extends SpokenValue {
  readonly from: number;
}

/** Returns the dates, amounts and names in an utterance. In replies, only some names are worth mentioning. */
function readSpokenValues(answer: IBotResponse, hasNames: boolean, isReply: boolean): readonly PlacedValue[] {
  const entities = constructBotEntities(answer, true);
  const values = changeEntities.flatMap((entity) =>
    matchesOf(entities, entity).map(({ originalString, beginOffset }, index) => ({
      entity,
      words: originalString.trim(),
      value: valuesOf(entities, entity)[index],
      from: beginOffset,
    })),
  );
  // The assistant service takes all words that it doesn't know for names.
  const names = hasNames
    ? matchesOf(entities, VK_RECORD_NAME).filter(
        (name) => !isReply || (isImportant(answer, name) && !/\bnot $/i.test(answer.query.slice(0, name.beginOffset))),
      )
    : [];
  // In "a deal for Dunmore Bakery, oven room cooling", only the first part is the customer.
  const parts = names.flatMap(({ originalString, beginOffset }) =>
    originalString
      .split(/,\s*/)
      .map((words) => ({ words: words.trim(), from: beginOffset + originalString.indexOf(words) })),
  );
  return [...values, ...parts.map((part) => ({ ...part, entity: VK_RECORD_NAME, value: part.words }))].sort(
    (one, other) => one.from - other.from,
  );
}

/** Joins neighboring words, such as "wants" and "quote" in "he wants a quote". */
function joinWords(values: readonly PlacedValue[], query: string): readonly SpokenValue[] {
  const joined: PlacedValue[] = [];
  for (const value of values) {
    const last = joined.at(-1);
    const isPlain = [last, value].every((each) => each?.entity === VK_RECORD_NAME && /^\P{Lu}/u.test(each.words));
    const end = last ? last.from + last.words.length : 0;
    if (last && isPlain && /^\s+(?:\p{L}+\s+)?$/u.test(query.slice(end, value.from))) {
      const words = query.slice(last.from, value.from + value.words.length);
      joined[joined.length - 1] = { ...last, words, value: words };
    } else joined.push(value);
  }
  return joined;
}

/**
 * Whether a record only contains a word because it's also part of another name. In "a customer Bantry Bay Foods in Bantry",
 * the town isn't stored.
 */
function isOnlyInName(row: Row, { entity, words }: PlacedValue, values: readonly PlacedValue[]): boolean {
  const longerNames = values.filter((other) => other.words.length > words.length && hasWordStart(other.words, words));
  if (entity !== VK_RECORD_NAME || longerNames.length === 0) return false;
  const texts = Object.values(row.currentValues).filter((value) => typeof value === 'string');
  const found = texts.filter((text) => hasWordStart(text, words));
  return found.length > 0 && found.every((text) => longerNames.some((name) => isSameName(name.words, text)));
}

/** Returns "in Bantry" for "Bantry", so that the words differ from the name in the record. */
function withPreposition(value: PlacedValue, query: string): PlacedValue {
  const [preposition = ''] = /\p{L}+\s+$/u.exec(query.slice(0, value.from)) ?? [];
  const words = preposition + value.words;
  return { ...value, words, value: words, from: value.from - preposition.length };
}

/**
 * Finds requested values that the record doesn't contain, so that the answer can mention them. `request` is the request
 * for a new record, undefined for a change. `isReply` is true for corrections of a new record.
 */
export function findIgnoredValues(
  row: Row,
  answer: IBotResponse,
  request?: BotQueryRequest,
  isReply = false,
): readonly SpokenValue[] {
  const { resource, utterance } = request?.botResource?.context ?? {};
  // The name by which a related record was found can be misspelled.
  const isFound = (words: string) => resource !== undefined && words === utterance;
  const spokenValues = readSpokenValues(answer, request !== undefined, isReply);
  const ignoredValues = spokenValues.flatMap((spoken) => {
    if (isOnlyInName(row, spoken, spokenValues)) return [withPreposition(spoken, answer.query)];
    return isFound(spoken.words) || isInRecord(row, spoken) ? [] : [spoken];
  });
  return joinWords(ignoredValues, answer.query);
}
