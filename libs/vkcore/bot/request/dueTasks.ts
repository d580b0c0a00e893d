import { orElse } from '../../log/attempts.ts';
import { toInstant } from '../../util/dates.ts';
import { type BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities, IBotResponse } from '../contract/botResponse.ts';
import { DynamicParamsResponseType } from '../contract/responseTypes.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { addActivityParams, getImpliedParams } from '../language/params.ts';
import { readParams } from '../transform/params.ts';
import { search } from './queries.ts';

/** Number of open tasks in the period of a question, and the conditions by which they were found. */
export interface DueTasks {
  readonly count: number;
  readonly params: readonly BotQueryParam[];
}

/** Matches questions that are only about appointments, as in "am I free on Friday" or "who am I seeing today". */
const appointmentPattern =
  /\b(?:appointments?|meetings?|visits?|calls?|free|busy|available|diary|calendar|agenda|schedule|who|where|when|see|seeing|meet|first|next(?! (?:week|month|year|\w+day)))\b/i;

/** Returns the conditions for tasks that are due in the days of a question. */
export async function readDuePeriod(entities: BotEntities): Promise<readonly BotQueryParam[]> {
  const request = Object.assign(new BotQueryRequest(), { resource: 'tasks', method: 'GET' });
  return readParams(entities, request, await loadEntityMap());
}

/** Returns only the days and periods in a question. */
export function periodsOf(answer: IBotResponse): BotEntities {
  const entities = constructBotEntities(answer, true);
  const names = [BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY].filter(
    (entity) => valuesOf(entities, entity).length > 0,
  );
  return {
    ...Object.fromEntries(names.map((entity) => [entity, valuesOf(entities, entity)])),
    fullEntityMatches: Object.fromEntries(names.map((entity) => [entity, [...matchesOf(entities, entity)]])),
  };
}

/**
 * Counts the open tasks for questions such as "what have I on tomorrow". They name no type, so an answer that only shows
 * appointments would be incomplete.
 */
export async function addDueTasks(answer: IBotResponse, result: BotQueryResult): Promise<BotQueryResult> {
  // "How many visits is that" shows the same answer again.
  result.dueTasks = undefined;
  const { resource, intent, userAction, parentRecordName, searchText, ignoredConditions, responseType } = result;
  const conditions = responseType instanceof DynamicParamsResponseType ? (responseType.dynamicParams ?? []) : [];
  // Tasks are due on a day, not "at 4".
  const isAtHour = conditions.some(({ id, operator }) => id === 'ActivityEndDate' && operator === 'gt');
  // "Who do I have to call today" can mean tasks, too.
  const asksForCalls = /\bcalls to make\b/i.test(answer.query);
  const isFiltered = isAtHour || conditions.some(({ id }) => !id.endsWith('Date') && id !== 'StatusCode');
  const isPlain =
    intent === 'GET' &&
    !userAction &&
    !parentRecordName &&
    !searchText &&
    !ignoredConditions &&
    (!isFiltered || asksForCalls);
  const isOnlyAppointments = appointmentPattern.test(answer.query) && !asksForCalls;
  if (resource !== 'appointments' || !isPlain || isOnlyAppointments) return result;
  await orElse('Failed to count the due tasks: ', undefined, async () => {
    const period = await readDuePeriod(periodsOf(answer));
    const isOver = period.some(
      ({ value }) => toInstant(String(value).split('::').at(-1)) < new Date().setHours(0, 0, 0, 0),
    );
    if (period.length === 0 || isOver) return;
    const params = [...period, ...(await getImpliedParams('tasks', period))];
    const found = await search({ resource: 'tasks', params: addActivityParams('tasks', params), limit: 1 });
    const count = found.totalResults ?? found.rows.length;
    if (count > 0) result.dueTasks = { count, params };
  });
  return result;
}
