import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { readMoment } from '../conversation/create/readValue.ts';
import { readEnd } from '../conversation/create/spokenValues.ts';
import { selectEntities, textsOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { isKnownOne } from '../language/pronouns.ts';
import { readConditions } from '../transform/params.ts';
import { isOf } from './currentCustomer.ts';
import { findListed } from './listedRecords.ts';
import { pickNamed, search } from './queries.ts';
import { canHaveRelated, fetchRelated, handleContextQuery } from './related.ts';
import type { SearchTask } from './searchTask.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, LIST_VALUE_ENTITY } = BotEntity;
const HOUR = 60 * 60 * 1000;

const typeAttribute = 'ActivityTypeCode';
const call = 'CALL';
const visitTypes: readonly unknown[] = ['MEETING', 'SITE_VISIT', 'DEMO'];

/** Whether an appointment is also with another person or company that the user has named. */
async function isWith(appointment: Row, other: Row): Promise<boolean> {
  if (other._getResourceName() !== 'contacts') return isOf(appointment, other.getPrimaryDisplayAttributeName());
  const { rows } = await fetchRelated('contacts', appointment);
  return rows.some((person) => person.getUniqueKey() === other.getUniqueKey());
}

/** Returns the appointments that take place in a town, or with a customer there. */
async function keepInTown(appointments: readonly Row[], town: string): Promise<readonly Row[]> {
  const isThere = (row: Row, attribute: string) => foldText(String(row.get(attribute) ?? '')).includes(foldText(town));
  const areThere = await Promise.all(
    appointments.map(
      async (row) =>
        isThere(row, 'Location') ||
        (row.get('AccountId') !== undefined &&
          (await fetchRelated('accounts', row)).rows.some((account) => isThere(account, 'City'))),
    ),
  );
  return appointments.filter((_, index) => areThere[index]);
}

/**
 * Returns the appointments on which the user may report, as in "I met Aoife today" and "log this morning's visit".
 * Without a day, "my meeting" is one of today, and "a meeting" must have taken place within the last hours.
 */
export async function findReportedVisits(
  { request: { values, others, meanings }, answer }: Pick<SearchTask, 'request' | 'answer'>,
  owner: Row | undefined,
): Promise<readonly Row[]> {
  const resource = 'appointments';
  const canHaveVisits = owner === undefined || (await canHaveRelated(resource, owner));
  if (meanings.meal || !canHaveVisits) return [];
  const description = selectEntities(values, ({ entityName }) => entityName === LIST_VALUE_ENTITY);
  const target = { resource: 'callReports', isElastic: true, isNew: true };
  const conditions = await readConditions(description, target, await loadEntityMap());
  const type = conditions.params.find(({ id }) => id === typeAttribute)?.value;
  // "I was at Kerrigan" is about a visit.
  if (type !== undefined && type !== call && !visitTypes.includes(type)) return [];
  const [days] = valuesOf(values, DATE_ENTITY, DURATION_ENTITY);
  const now = Date.now();
  const isPlanned = textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isKnownOne);
  // "Log a visit" alone could be about anybody.
  if (!owner && !days && !isPlanned) return [];
  // Users rarely visit a customer twice a day, but often call again.
  const isOfToday = isPlanned || (owner !== undefined && type !== call);
  const earliest = isOfToday ? new Date(now).setHours(0, 0, 0, 0) : now - 2 * HOUR;
  const spokenStart = valuesOf(values, TIME_ENTITY).length > 0 ? readMoment(values) : undefined;
  const { startDate, endDate } = spokenStart
    ? { startDate: spokenStart, endDate: readEnd(values, spokenStart) ?? spokenStart }
    : isObject(days)
      ? days
      : { startDate: earliest, endDate: now };
  const [from, to] = [startDate, endDate].map((date) => new Date(Math.min(Number(date), now)).toISOString());
  const params = [new BotQueryParam('ActivityEndDate', 'gt', from), new BotQueryParam('ActivityStartDate', 'lte', to)];
  const question = Object.assign(new BotQueryRequest(), { resource, parent: owner, params });
  const page = owner
    ? (await handleContextQuery({ request: question, answer, result: new BotQueryResult() })).getRows()
    : await search({ resource, params });
  // "I'm done with Ronan" is about his appointment, whatever its type is. A "call" in a certain place can also be a visit.
  const isOfType = (row: Row) =>
    type === undefined ||
    (row.get(typeAttribute) === call) === (type === call) ||
    (type !== call && Boolean(row.get('Location')));
  const canBeMeant = (row: Row) =>
    isOfType(row) && !row.get('CallReportId') && toInstant(row.get('ActivityStartDate')) <= now;
  const visits = page?.rows.filter(canBeMeant) ?? [];
  const areMeant = await Promise.all(
    visits.map(async (visit) => (await Promise.all(others.map((each) => isWith(visit, each)))).every(Boolean)),
  );
  const meant = visits.filter((_, index) => areMeant[index]);
  // "Log the visit in Mallow"
  const [town] = textsOf(values, BotEntity.CITY_ENTITY);
  return town === undefined ? meant : keepInTown(meant, town);
}

/** Returns the appointments of today that have begun. */
async function findBegun(): Promise<readonly Row[]> {
  const params = [
    new BotQueryParam('ActivityEndDate', 'gt', new Date(new Date().setHours(0, 0, 0, 0)).toISOString()),
    new BotQueryParam('ActivityStartDate', 'lte', new Date().toISOString()),
  ];
  return (await search({ resource: 'appointments', params })).rows;
}

/** Returns the appointment that "log the quote review" means: the one in the last list, or else that of today. */
export async function findReportedByName(name: string): Promise<Row | undefined> {
  const listed = await findListed({ recordName: name, resource: 'appointments', recordTypes: [] });
  const begun = listed.filter((row) => toInstant(row.get('ActivityStartDate')) <= Date.now());
  const [visit, other] = begun.length > 0 ? begun : pickNamed(await findBegun(), name);
  return other ? undefined : visit;
}

/** Returns the customers in a town whom the user has visited today, as in "log the visit to Mallow". */
export async function findVisitedIn(town: string): Promise<readonly Row[]> {
  const visits = (await findBegun()).filter((row) => row.get(typeAttribute) !== call && row.get('AccountId'));
  const pages = await Promise.all(visits.map((visit) => fetchRelated('accounts', visit)));
  const customers = pages.flatMap((page) => page.rows);
  const isFirst = (row: Row, index: number) =>
    customers.findIndex((each) => each.getUniqueKey() === row.getUniqueKey()) === index;
  return customers.filter((row, index) => isFirst(row, index) && foldText(String(row.get('City'))) === foldText(town));
}
