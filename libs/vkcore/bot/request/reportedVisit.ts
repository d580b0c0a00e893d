import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { selectEntities, textsOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { readConditions } from '../transform/params.ts';
import { isOf } from './references.ts';
import { canHaveRelated, fetchRelated, handleContextQuery } from './related.ts';
import type { SearchTask } from './searchTask.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, LIST_VALUE_ENTITY } = BotEntity;
const HOUR = 60 * 60 * 1000;

const definiteWords = ['my', 'our', 'the'];
const typeAttribute = 'ActivityTypeCode';
const call = 'CALL';
const visitTypes: readonly unknown[] = ['MEETING', 'SITE_VISIT', 'DEMO'];

/** Whether an appointment is also with another person or company that the user has named. */
async function isWith(appointment: Row, other: Row): Promise<boolean> {
  if (other._getResourceName() !== 'contacts') return isOf(appointment, other.getPrimaryDisplayAttributeName());
  const { rows } = await fetchRelated('contacts', appointment);
  return rows.some((person) => person.getUniqueKey() === other.getUniqueKey());
}

/**
 * Returns the appointment on which the user reports, as in "I met Aoife today", if only one can be meant. Without a
 * day, "my meeting" is one of today, and "a meeting" must have taken place within the last hours.
 */
export async function findReportedVisit(
  { request: { values, others, resourceOriginalString = '' }, answer }: Pick<SearchTask, 'request' | 'answer'>,
  owner: Row,
): Promise<Row | undefined> {
  const resource = 'appointments';
  const isMeal = /lunch|coffee|breakfast|dinner/.test(resourceOriginalString);
  if (isMeal || valuesOf(values, TIME_ENTITY).length > 0 || !(await canHaveRelated(resource, owner))) return undefined;
  const description = selectEntities(values, ({ entityName }) => entityName === LIST_VALUE_ENTITY);
  const target = { resource: 'callReports', isElastic: true, isNew: true };
  const { params } = await readConditions(description, target, await loadEntityMap());
  const type = params.find(({ id }) => id === typeAttribute)?.value;
  // "I was at Kerrigan" is about a visit.
  if (type !== undefined && type !== call && !visitTypes.includes(type)) return undefined;
  const [days] = valuesOf(values, DATE_ENTITY, DURATION_ENTITY);
  const now = Date.now();
  const isPlanned = textsOf(values, BotEntity.STOPWORDS_ENTITY).some((word) => definiteWords.includes(word));
  const earliest = isPlanned ? new Date(now).setHours(0, 0, 0, 0) : now - 2 * HOUR;
  const { startDate, endDate } = isObject(days) ? days : { startDate: earliest, endDate: now };
  const [from, to] = [startDate, endDate].map((date) => new Date(Math.min(Number(date), now)).toISOString());
  const question = Object.assign(new BotQueryRequest(), {
    ...{ resource, parent: owner },
    params: [new BotQueryParam('ActivityEndDate', 'gt', from), new BotQueryParam('ActivityStartDate', 'lte', to)],
  });
  const found = await handleContextQuery({ request: question, answer, result: new BotQueryResult() });
  const canBeMeant = (row: Row) =>
    (row.get(typeAttribute) === call) === (type === call) &&
    !row.get('CallReportId') &&
    toInstant(row.get('ActivityStartDate')) <= now;
  const [visit, other] = found.getRows()?.rows.filter(canBeMeant) ?? [];
  if (!visit || other) return undefined;
  const areInvited = await Promise.all(others.map((each) => isWith(visit, each)));
  return areInvited.every(Boolean) ? visit : undefined;
}
