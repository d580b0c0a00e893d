import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { toInstant } from '../../../util/dates.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { FullMatch, IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../../language/entities.ts';
import { hasWordStart } from '../../language/phrases.ts';

const {
  DATE_ENTITY,
  TIME_ENTITY,
  DURATION_ENTITY,
  NUMBER_ENTITY,
  FIELD_VALUE_ENTITY,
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

const startOfDay = (moment: number) => new Date(moment).setHours(0, 0, 0, 0);

/** Whether a date in the record is in the period, or has the time of day. */
function hasDate(texts: readonly string[], entity: string, value: Readonly<Record<string, unknown>>): boolean {
  const { date, startDate = date, endDate = startDate } = value;
  if (typeof startDate !== 'number' || typeof endDate !== 'number') return true;
  if (entity === TIME_ENTITY) {
    const clockOf = (moment: number) => new Date(moment).toTimeString().slice(0, 5);
    const clock = clockOf(startDate);
    return texts.some((text) => text.includes(clock) || (text.length > 10 && clockOf(toInstant(text)) === clock));
  }
  const moments = texts.map(toInstant);
  return moments.some((moment) => startOfDay(startDate) <= moment && startOfDay(moment) <= endDate);
}

export function isInRecord(row: Row, { entity, words, value }: SpokenValue): boolean {
  const values = Object.values(row.currentValues);
  const texts = values.filter((each) => typeof each === 'string');
  const text = texts.filter((each) => Number.isNaN(toInstant(each))).join('\n');
  if (text.toLowerCase().includes(words.toLowerCase())) return true;
  if (entity === VK_RECORD_NAME) return words.split(/\s+/).every((word) => hasWordStart(text, word));
  if (!isObject(value)) return false;
  if (entity === FIELD_VALUE_ENTITY) return row.get(String(value.attribute)) === value.code;
  if (entity === NUMBER_ENTITY) return values.some((each) => Number(each) === value.number);
  return hasDate(texts, entity, value);
}

/**
 * Whether a word is worth mentioning if it isn't in the new record. The assistant service takes many words for names, such
 * as the "chat" in "I had a chat with Nuala, log a call".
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

/** Returns the dates and amounts in an utterance, and for a new record also the names. */
function readSpokenValues(answer: IBotResponse, isNew: boolean): readonly SpokenValue[] {
  const entities = constructBotEntities(answer, true);
  const values = changeEntities.flatMap((entity) =>
    matchesOf(entities, entity).map(({ originalString }, index) => ({
      entity,
      words: originalString.trim(),
      value: valuesOf(entities, entity)[index],
    })),
  );
  const names = isNew ? matchesOf(entities, VK_RECORD_NAME).filter((name) => isImportant(answer, name)) : [];
  // In "a deal for Dunmore Bakery, oven room cooling", only the first part is the customer.
  const parts = names.flatMap(({ originalString }) => originalString.split(/,\s*/));
  return [...values, ...parts.map((words) => ({ entity: VK_RECORD_NAME, words: words.trim(), value: words }))];
}

/**
 * Finds what the user has said about a record, but what it doesn't contain. Without a hint, they would think that it does.
 * `request` is the request for a new record, undefined for a change.
 */
export function findIgnoredValues(row: Row, answer: IBotResponse, request?: BotQueryRequest): readonly SpokenValue[] {
  const { resource, utterance } = request?.botResource?.context ?? {};
  // The name by which a related record was found can be misspelled.
  const isFound = (words: string) => resource !== undefined && words === utterance;
  return readSpokenValues(answer, request !== undefined).filter(
    (spoken) => !isFound(spoken.words) && !isInRecord(row, spoken),
  );
}
