import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { addMatch, replaceWords, withoutWords } from '../language/entities.ts';
import { newValueStart } from '../transform/selection.ts';
import { createStatusChange } from './references.ts';

/** Matches "and the one on Saturday" and "what about the one in Bandon", but not "the one I told you about". */
const otherOnePattern =
  /^(\s*(?:(?:and|also|then|ok|so|what about|how about|no|sorry|actually|i meant?)[\s,]+)*the )one (?:on|at|in|for|with|from|of|next|this|the|after|before) \S/i;

/** Matches "and the site drawings one to Monday". */
const namedOnePattern =
  /^(\s*(?:(?:and|also|then|what about|how about)[\s,]+)+the )((?:[\p{L}\p{N}’'&-]+ ){1,4})one(?= (?:to|as|until) | (?:too|as well)[\s?.!]*$|[\s?.!]*$)/iu;

/** Leaves out "one" in "the site drawings one", so that "the one with …" and "the site drawings one" read alike. */
function withoutOne(answer: IBotResponse): IBotResponse {
  const [match = '', before = '', words = ''] = namedOnePattern.exec(answer.query) ?? [];
  const isOrdinal = /^(?:first|second|third|last|next|other|same|new|\p{L}+est) $/iu.test(words);
  if (!match || isOrdinal) return answer;
  const end = before.length + words.length;
  const shortened = replaceWords(answer, end - 1, end + 'one'.length, '');
  return replaceWords(shortened, before.length, before.length, 'one with ');
}

/**
 * Leaves out the current record. After "the site visit in Clonmel", "the one in Galway" is a site visit, too, if there's one.
 */
export function findSimilar(rows: readonly Row[], current: Row): readonly Row[] {
  const kindOf = (row: Row) => row.getPrimaryDisplayAttributeName().split(',')[0]?.toLowerCase();
  const others = rows.filter((row) => row.getUniqueKey() !== current.getUniqueKey());
  const similar = others.filter((row) => kindOf(row) === kindOf(current));
  return similar.length > 0 ? similar : others;
}

/** Returns the change in "move the visit to Friday" without its record, as "make it Friday". Undefined if there's none. */
export function readChange(
  answer: IBotResponse,
  { StatusCode: status }: Readonly<Record<string, unknown>>,
): IBotResponse | undefined {
  if (status === 'CANCELED' || status === 'COMPLETE')
    return createStatusChange(status === 'CANCELED' ? 'canceled' : 'completed');
  const start = newValueStart.exec(answer.query);
  if (!start) return undefined;
  const { query, entityMatches, fullEntityMatches } = replaceWords(
    answer,
    0,
    start.index + start[0].length,
    'make it ',
  );
  const intentMatches = { summary: [{ score: 1, intent: 'Update Sales Records' }] };
  return { query, entityMatches, fullEntityMatches, intentMatches };
}

/** Replaces "the week after" by the day that follows the record's own. */
function addFollowingDay(answer: IBotResponse, row: Row): IBotResponse {
  const match = /\bthe (?:(?:following|next) (day|week)|(day|week) after)\b/i.exec(answer.query);
  const day = new Date(toInstant(row.get('ActivityStartDate') ?? row.get('DueDate')));
  if (!match || Number.isNaN(day.getTime())) return answer;
  day.setDate(day.getDate() + (/week/i.test(match[0]) ? 7 : 1));
  const words = day.toLocaleDateString('sv');
  const [startDate, endDate] = [new Date(day).setHours(0, 0, 0, 0), new Date(day).setHours(23, 59, 59, 999)];
  const value = { originalString: words, entityName: BotEntity.DATE_ENTITY, date: day.getTime(), startDate, endDate };
  const next = replaceWords(answer, match.index, match.index + match[0].length, `on ${words}`);
  return addMatch(next, BotEntity.DATE_ENTITY, words, match.index + 'on '.length, value);
}

/**
 * Returns the question that "and the one on Saturday" asks after an appointment, deal or task: for other records of this type.
 * `change` is the new value in "and the one on Saturday to the 14th". Undefined for other utterances.
 */
export function findOtherOne(
  spokenAnswer: IBotResponse,
): { readonly question: IBotResponse; readonly change: IBotResponse | undefined } | undefined {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const type = row?._getResourceName();
  const answer = withoutOne(spokenAnswer);
  const [, before = ''] = otherOnePattern.exec(answer.query) ?? [];
  if (!row || !type || !before || ['accounts', 'contacts'].includes(type)) return undefined;
  const change = readChange(answer, {});
  const end = answer.query.search(newValueStart);
  const target = addFollowingDay(change ? withoutWords(answer, end, answer.query.length) : answer, row);
  const { query, entityMatches, fullEntityMatches } = addMatch(
    replaceWords(target, 0, before.length + 'one'.length, type),
    BotEntity.VK_STANDARD_OBJECT_ENTITY,
    type,
    0,
    type,
  );
  const intentMatches = { summary: [{ score: 1, intent: 'Get Sales Records' }] };
  return { question: { query, entityMatches, fullEntityMatches, intentMatches }, change };
}
