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

const freeTextPattern = /(?:\b(?:to|about|called|named|titled|saying|that says)|(?<=\p{L}):)\s+(.{3,})$/isu;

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
  const time = keepsTime ? phrasesOf(TIME_ENTITY).filter((phrase) => dateAtEnd.includes(phrase)) : [];
  const subject = [text.slice(0, text.length - dateAtEnd.length), ...time].join(' ').trim();
  return subject ? subject.charAt(0).toUpperCase() + subject.slice(1) : undefined;
}

/** Fills a new activity with values from an utterance such as "create a task to call Kerrigan tomorrow". */
export async function fillFromUtterance(
  row: Row,
  answer: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<void> {
  const words = findEntityMapping(BotEntity.VK_STANDARD_FIELDS, row._getResourceName(), await loadEntityMap())?.values;
  const fieldFor = (word: string) => [words?.[word]?.key].find((name) => name !== undefined && hasField(name));
  const [subjectField, due, start, end] = ['Subject', 'DueDate', 'StartDate', 'EndDate'].map(fieldFor);
  // Tasks are due on a day and have no field for the time, so the time stays in the subject.
  const subject = readSubject(answer, start === undefined);
  if (subjectField && subject && !row.get(subjectField)) row.put(subjectField, subject);
  const moment = readMoment(answer);
  if (!moment) return;
  if (due) row.put(due, formatDate(moment));
  if (!start || !end) return;
  const [previousStart = Number.NaN, previousEnd = Number.NaN] = [start, end].map((name) =>
    Date.parse(String(row.get(name))),
  );
  row.put(start, formatInstant(moment));
  row.put(
    end,
    formatInstant(new Date(moment.getTime() + (previousEnd > previousStart ? previousEnd - previousStart : HOUR))),
  );
}
