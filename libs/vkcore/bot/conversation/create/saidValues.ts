import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { formatDate, formatInstant, toInstant } from '../../../util/dates.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, findNewName, matchesOf, valuesOf, withoutWords } from '../../language/entities.ts';
import { findEntityMapping, getEntityMapping, loadEntityMap } from '../../language/entityMap.ts';
import { escapePattern } from '../../language/phrases.ts';
import { findSpokenAddress } from '../../language/spokenAddresses.ts';
import { readMoment } from './readValue.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY, NUMBER_ENTITY } = BotEntity;

const HOUR = 60 * 60 * 1000;

/** The "to" in "from 2 to 4pm" doesn't begin the text. */
const freeTextPattern =
  /(?:\b(?:to(?!\s+(?:\d{1,2}(?::\d\d)?\s*(?:[ap]\.?m\b|$|\s(?:on|about|with|today|tomorrow)\b)|noon\b))|about|called|named|titled|saying|that says)|(?<=\p{L}):)\s+(.{3,})$/isu;

/** Returns the position where the user starts to describe a task in free text. Infinity if there is none. */
export const findFreeText = (query: string): number => freeTextPattern.exec(query)?.index ?? Number.POSITIVE_INFINITY;

/**
 * Returns the subject of a new activity from the user's free text. Removes the date at its end, which is stored in a
 * field. Keeps the time if `keepsTime` is true.
 */
function readSubject(answer: IBotResponse, keepsTime: boolean): string | undefined {
  const utterance = freeTextPattern.exec(answer.query)?.[1];
  const entities = constructBotEntities(answer, true);
  const phrasesOf = (...names: readonly string[]) =>
    matchesOf(entities, ...names).map(({ originalString }) => originalString.trim());
  const datePhrases = phrasesOf(DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).map(escapePattern).join('|');
  const dateAtEndPattern = new RegExp(`(?:(?:^|\\s+)(?:(?:on|at|by|for|in)\\s+)?(?:${datePhrases}))+$`, 'i');
  const text = utterance?.replace(/[\s.!?]+$/, '') ?? '';
  const dateAtEnd = datePhrases ? (dateAtEndPattern.exec(text)?.[0] ?? '') : '';
  const textWithoutDate = text.slice(0, text.length - dateAtEnd.length);
  // The time can also come before the text, as in "remind me at 5pm to call Gerard".
  const times = keepsTime && textWithoutDate ? phrasesOf(TIME_ENTITY) : [];
  const missingTimes = times.filter((phrase) => !textWithoutDate.includes(phrase));
  const subject = [textWithoutDate, ...missingTimes.map((time) => time.replace(/^(?=\d|noon)/i, 'at '))]
    .join(' ')
    .trim();
  return subject ? subject.charAt(0).toUpperCase() + subject.slice(1) : undefined;
}

/** Returns the end of a period such as "from 2 to 4pm", which begins at `start`. */
function readEnd(answer: IBotResponse, start: Date): Date | undefined {
  const entities = constructBotEntities(answer, true);
  const [first, second] = matchesOf(entities, TIME_ENTITY);
  const [, value] = valuesOf(entities, TIME_ENTITY);
  const textUntilEnd = first && second ? answer.query.slice(first.endOffset, second.endOffset) : '';
  if (!isObject(value) || typeof value.date !== 'number' || !/^\s*(?:to|until|till|and|[-–])/i.test(textUntilEnd))
    return undefined;
  const time = new Date(value.date);
  const end = new Date(start);
  end.setHours(time.getHours(), time.getMinutes());
  return end > start ? end : undefined;
}

type HasField = (name: string) => boolean;

/** Returns a function that finds the record's field for a word of the assistant service, such as "DueDate". */
async function createFieldFinder(row: Row, hasField: HasField): Promise<(word: string) => string | undefined> {
  const words = findEntityMapping(BotEntity.VK_STANDARD_FIELDS, row._getResourceName(), await loadEntityMap())?.values;
  return (word) => [words?.[word]?.key].find((name) => name !== undefined && hasField(name));
}

/**
 * Fills in the name, phone number, email address and amount from an utterance such as "create a deal called Cold room
 * worth 80k".
 */
async function fillMainValues(row: Row, answer: IBotResponse, hasField: HasField): Promise<void> {
  const fieldFor = await createFieldFinder(row, hasField);
  const [firstNameField, lastNameField, nameField] = ['FirstName', 'LastName', 'Name'].map(fieldFor);
  const name = findNewName(answer)?.originalString.trim();
  if (name && lastNameField) {
    const [, firstName, lastName = name] = /^(.+)\s(\S+)$/.exec(name) ?? [];
    if (firstName && firstNameField) row.put(firstNameField, firstName);
    row.put(lastNameField, lastName);
  } else if (name && nameField) row.put(nameField, name);
  const isOfficeNumber = /\b(?:office|work|landline)\b/i.test(answer.query);
  const phoneField = (isOfficeNumber ? undefined : fieldFor('MobileNumber')) ?? fieldFor('PhoneNumber');
  const emailField = fieldFor('EmailAddress');
  const [phoneNumber, email] = ['CALL', 'EMAIL'].map((action) => findSpokenAddress(action, answer.query));
  if (phoneNumber && phoneField) row.put(phoneField, phoneNumber);
  if (email && emailField) row.put(emailField, email);
  const [amount] = getEntityMapping(NUMBER_ENTITY, row._getResourceName(), await loadEntityMap())?.params ?? [];
  const numbers = valuesOf(constructBotEntities(answer, true), NUMBER_ENTITY).map((value) =>
    isObject(value) ? Number(value.number) : 0,
  );
  // In "20 compressors for 80k", the larger number is the amount.
  if (amount && hasField(amount.attribute) && numbers.length > 0) row.put(amount.attribute, Math.max(...numbers));
}

/** Fills a new record with values from an utterance such as "create a task to call Kerrigan tomorrow". */
export async function fillFromUtterance(row: Row, answer: IBotResponse, hasField: HasField): Promise<void> {
  const fieldFor = await createFieldFinder(row, hasField);
  const [subjectField, start, end] = ['Subject', 'StartDate', 'EndDate'].map(fieldFor);
  const due = fieldFor('DueDate') ?? fieldFor('CloseDate');
  if (!subjectField) await fillMainValues(row, answer, hasField);
  // Tasks are due on a day and have no field for the time, so the time stays in the subject.
  const subject = readSubject(answer, start === undefined);
  if (subjectField && subject && !row.get(subjectField)) row.put(subjectField, subject);
  const moment = readMoment(answer);
  if (!moment) return;
  if (due) row.put(due, formatDate(moment));
  if (!start || !end) return;
  const duration = toInstant(row.get(end)) - toInstant(row.get(start));
  row.put(start, formatInstant(moment));
  row.put(end, formatInstant(readEnd(answer, moment) ?? new Date(moment.getTime() + (duration > 0 ? duration : HOUR))));
}

/** Returns the field that "make it Friday" changes. */
export async function findMainDate(row: Row, hasField: HasField): Promise<string | undefined> {
  const fieldFor = await createFieldFinder(row, hasField);
  return fieldFor('StartDate') ?? fieldFor('DueDate') ?? fieldFor('CloseDate');
}

/**
 * Returns the new dates in a change such as "make it Friday" or "move Monday's visit to 3pm". Days, times and durations
 * that it doesn't mention stay the same. Empty if it changes no dates.
 */
export async function readNewDates(
  row: Row,
  answer: IBotResponse,
  hasField: HasField,
): Promise<Readonly<Record<string, string>>> {
  const change = /\s(?:to|until)\s/i.exec(answer.query) ?? /\b(?:it|this|that)\s/i.exec(answer.query);
  const newValue = change ? withoutWords(answer, 0, change.index) : answer;
  const fieldFor = await createFieldFinder(row, hasField);
  const [start, end] = ['StartDate', 'EndDate'].map(fieldFor);
  const firstDate = await findMainDate(row, hasField);
  if (!firstDate) return {};
  const previous = toInstant(row.get(firstDate));
  const moment = readMoment(newValue, Number.isNaN(previous) ? undefined : new Date(previous));
  if (!moment) return {};
  if (!start) {
    const days = matchesOf(constructBotEntities(newValue, true), DATE_ENTITY, DURATION_ENTITY);
    return days.length > 0 ? { [firstDate]: formatDate(moment) } : {};
  }
  const duration = end ? toInstant(row.get(end)) - previous : Number.NaN;
  const newEnd = readEnd(newValue, moment) ?? (duration > 0 ? new Date(moment.getTime() + duration) : undefined);
  return { [start]: formatInstant(moment), ...(end && newEnd && { [end]: formatInstant(newEnd) }) };
}
