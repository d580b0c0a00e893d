import type { Row } from '../../../model/row.ts';
import { formatDate, formatInstant } from '../../../util/dates.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf } from '../../language/entities.ts';
import { findEntityMapping, loadEntityMap } from '../../language/entityMap.ts';
import { escapePattern } from '../../language/phrases.ts';
import { readMoment } from './readValue.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY } = BotEntity;

const HOUR = 60 * 60 * 1000;

const ownWords = /(?:\b(?:to|about|called|named|titled|saying|that says)|(?<=\p{L}):)\s+(.{3,})$/isu;

/** Where the user begins to say in words of their own what is to be done. Infinity when they don't. */
export const findOwnWords = (query: string): number => ownWords.exec(query)?.index ?? Number.POSITIVE_INFINITY;

/** What the user says of a new activity in words of their own. The day at their end goes into a field, and so can the time. */
function readSubject(answer: IBotResponse, keepsTime: boolean): string | undefined {
  const said = ownWords.exec(answer.query)?.[1];
  const entities = constructBotEntities(answer, true);
  const phrasesOf = (...names: readonly string[]) =>
    matchesOf(entities, ...names).map(({ originalString }) => originalString.trim());
  const when = phrasesOf(DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).map(escapePattern).join('|');
  const ending = new RegExp(`(?:(?:^|\\s+)(?:(?:on|at|by|for|in)\\s+)?(?:${when}))+$`, 'i');
  const text = said?.replace(/[\s.!?]+$/, '') ?? '';
  const tail = when ? (ending.exec(text)?.[0] ?? '') : '';
  const time = keepsTime ? phrasesOf(TIME_ENTITY).filter((phrase) => tail.includes(phrase)) : [];
  const subject = [text.slice(0, text.length - tail.length), ...time].join(' ').trim();
  return subject ? subject.charAt(0).toUpperCase() + subject.slice(1) : undefined;
}

/** Fills a new activity with what "create a task to call Kerrigan tomorrow" says of it. */
export async function fillFromUtterance(
  row: Row,
  answer: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<void> {
  const words = findEntityMapping(BotEntity.VK_STANDARD_FIELDS, row._getResourceName(), await loadEntityMap())?.values;
  const fieldFor = (word: string) => [words?.[word]?.key].find((name) => name !== undefined && hasField(name));
  const [subjectField, due, start, end] = ['Subject', 'DueDate', 'StartDate', 'EndDate'].map(fieldFor);
  // A task is due on a day. The hour is lost unless its words stay.
  const subject = readSubject(answer, start === undefined);
  if (subjectField && subject && !row.get(subjectField)) row.put(subjectField, subject);
  const moment = readMoment(answer);
  if (!moment) return;
  if (due) row.put(due, formatDate(moment));
  if (!start || !end) return;
  const [from = Number.NaN, to = Number.NaN] = [start, end].map((name) => Date.parse(String(row.get(name))));
  row.put(start, formatInstant(moment));
  row.put(end, formatInstant(new Date(moment.getTime() + (to > from ? to - from : HOUR))));
}
