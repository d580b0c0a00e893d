import type { Row } from '../../../model/row.ts';
import { formatDate, formatInstant } from '../../../util/dates.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf } from '../../language/entities.ts';
import { escapePattern } from '../../language/phrases.ts';
import { readMoment } from './readValue.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY } = BotEntity;

const HOUR = 60 * 60 * 1000;

/** What the user says of a new activity in words of their own. The day at their end goes into a field, and so can the time. */
function readSubject(answer: IBotResponse, keepsTime: boolean): string | undefined {
  const said = /\b(?:to|about|called|named|titled|saying|that says)\s+(.{3,})$/is.exec(answer.query)?.[1];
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
export function fillFromUtterance(row: Row, answer: IBotResponse, hasField: (name: string) => boolean): void {
  const moment = readMoment(answer);
  const isTimed = hasField('ActivityStartDate') && !hasField('DueDate');
  // A task is due on a day. The hour is lost unless its words stay.
  const subject = readSubject(answer, !isTimed);
  if (hasField('Subject') && subject && !row.get('Subject')) row.put('Subject', subject);
  if (!moment) return;
  if (hasField('DueDate')) row.put('DueDate', formatDate(moment));
  if (!isTimed) return;
  const [start, end] = ['ActivityStartDate', 'ActivityEndDate'].map((name) => Date.parse(String(row.get(name))));
  const length = start && end && end > start ? end - start : HOUR;
  row.put('ActivityStartDate', formatInstant(moment));
  row.put('ActivityEndDate', formatInstant(new Date(moment.getTime() + length)));
}
