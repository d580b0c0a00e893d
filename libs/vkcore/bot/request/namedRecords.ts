import { foldText } from 'platform';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { ACCOUNTS, CONTACTS, canBeSubject, choose, namedTypes, type Question, type Role } from './chooseRecord.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { findEmployer, isCompany, searchOf } from './owner.ts';
import { getTown, pickInTown } from './pickInTown.ts';
import { handleRetryPrompt, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { searchName } from './queries.ts';
import { canHaveRelated, isRelated } from './related.ts';
import { findReportedByName, findVisitedIn } from './reportedVisit.ts';
import { onlyRow } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

export async function findTypes(request: BotQueryRequest, role: Role): Promise<readonly string[]> {
  const { resource, recordTypes, parentTypes } = request;
  if (role === 'subject' && resource) return [resource];
  const types = role === 'subject' ? recordTypes : parentTypes;
  const possibleTypes = types.length > 0 ? types : namedTypes;
  // The contacts of a person are their colleagues.
  const isPerson = types.length === 1 && types[0] === CONTACTS && request.otherParents.length === 0;
  const canOwn = async (type: string) =>
    type === resource ? isPerson : !resource || (await isRelated(resource, type)).hasRelationShip;
  const areSuitable = await Promise.all(
    possibleTypes.map(async (type) => (role === 'subject' ? canBeSubject(request, type) : canOwn(type))),
  );
  const filteredTypes = possibleTypes.filter((_, index) => areSuitable[index]);
  // "Text Ballymore Creamery" goes to one of its contacts.
  const suitableTypes = filteredTypes.length === 0 && request.deviceAction ? possibleTypes : filteredTypes;
  // Names of opportunities and activities often contain that of the customer.
  const customers = suitableTypes.filter((type) => type === ACCOUNTS || type === CONTACTS);
  return customers.length > 0 ? customers : suitableTypes;
}

export const hasExactName = (name: string) => (row: Row) =>
  foldText(row.getPrimaryDisplayAttributeName()) === foldText(name);

/** Fields with different values for a company and its people. */
const contactFields = ['PhoneNumber', 'EmailAddress'];

/**
 * Whether "Kerrigan" means the company and not only Ronan Kerrigan, who works there, as in "deals with Kerrigan" and
 * "directions to Kerrigan". But "Kerrigan's number" and "show me Kerrigan" can be about either.
 */
const meansCompany = ({ isFieldQuery, requestedFields, child }: BotQueryRequest, role: Role): boolean =>
  role === 'parent' ||
  child !== undefined ||
  (isFieldQuery && !requestedFields.some(({ id }) => contactFields.includes(id)));

/**
 * Returns the records with both names in their own, as in "show me the service plan for Mallow". Users then don't have
 * to say first which of the customers called Mallow they mean.
 */
async function findByBothNames(request: BotQueryRequest): Promise<CollectionOfRows | undefined> {
  const { recordName, parentRecordName, method, deviceAction } = request;
  if (!recordName || !parentRecordName || method !== 'GET' || deviceAction) return undefined;
  const words = `${recordName} ${parentRecordName}`;
  const types = await findTypes(request, 'subject');
  const pages = await Promise.all(types.map((resource) => searchName({ resource, words })));
  const [found, other] = pages.filter(({ rows }) => rows.length > 0);
  return other ? undefined : found;
}

/**
 * Searches activities by the name of their contact, as in "appointments with Una next week". A calendar contains few of
 * the people with this name, so the user doesn't have to choose one first.
 */
async function searchByContact(request: BotQueryRequest, name: string): Promise<boolean> {
  const { resource = '', method, isFieldQuery, deviceAction, furtherProcessing } = request;
  const isActivity = ['appointments', 'tasks', 'callReports'].includes(resource);
  const isList = method === 'GET' && !isFieldQuery && !deviceAction && !request.child && !furtherProcessing;
  const attribute =
    isActivity && isList ? await resolveAttribute('Contact', resource, await loadEntityMap()) : undefined;
  if (!attribute) return false;
  request.params = [...request.params, new BotQueryParam(attribute, 'contains', name, 0, 'and', name)];
  Object.assign(request, { parentRecordName: undefined, parentTypes: [] });
  return true;
}

/** Finds the record with a name that the user has said. Asks if there are several, even of different types. */
export async function getContextQueryResponse(task: SearchTask, role: Role, name: string): Question {
  const { request, answer, result } = task;
  const types = await findTypes(request, role);
  // The record exists, but it can't have what the user asks for.
  if (types.length === 0) return createNotUnderstood([request.fieldWords ?? request.newValueText ?? request.utterance]);
  const isReport = request.method === 'CREATE' && request.resource === 'callReports';
  const reported = isReport && types.includes('appointments') ? await findReportedByName(name) : undefined;
  if (reported) return choose(task, onlyRow(reported), role);
  const company = role === 'parent' ? request.otherParents.find(isCompany) : undefined;
  const scope = { named: company?.value, isEmployer: company?.isEmployer, town: getTown(request) };
  const pages = await Promise.all(types.map((resource) => searchOf(resource, name, scope)));
  const found = types.flatMap((resource, index) => {
    const rows = pages[index];
    if (rows) pickInTown(rows, request, role);
    return rows?.rows.length ? [{ resource, rows }] : [];
  });
  const exact = found.filter(({ rows }) => rows.rows.some(hasExactName(name)));
  const [match, ...others] = exact.length > 0 ? exact : found;
  if (!match) {
    result.searchText = [name, company?.isEmployer && company.value, scope.town].filter(Boolean).join(', ');
    result.resource = types.length === 1 ? types[0] : undefined;
    return handleRetryPrompt(request, result, answer, role);
  }
  if (others.length === 0) {
    const { resource, rows } = match;
    if (rows.rows.length > 1 && resource === CONTACTS && role === 'parent' && (await searchByContact(request, name)))
      return undefined;
    const named = role === 'parent' && rows.rows.length > 1 ? await findByBothNames(request) : undefined;
    if (named) return choose(task, named, 'subject');
    // After a visit to Ballymore Creamery in Mallow, "log the visit to Mallow" doesn't mean Mallow Creamery.
    const visited = isReport && resource === ACCOUNTS && rows.rows.length > 1 ? await findVisitedIn(name) : [];
    const keys = visited.map((row) => row.getUniqueKey());
    rows.setRows([...visited, ...rows.rows.filter((row) => !keys.includes(row.getUniqueKey()))]);
    if (rows.hasMore) {
      result.paginationKey = BotRestRequest.getKeywordSearchRestRequestPageKey(resource, 'bot', [], name);
    }
    return choose(task, rows, role);
  }
  const employer = meansCompany(request, role)
    ? findEmployer([match, ...others].flatMap(({ rows }) => rows.rows))
    : undefined;
  if (employer) return choose(task, onlyRow(employer), role);
  result.searchText = name;
  const choices = [match, ...others].map(({ resource, rows: { rows } }) => ({
    resource,
    ...(rows[0] && rows.length === 1 && { name: rows[0].getPrimaryDisplayAttributeName() }),
  }));
  return promptUserFromMoreInfoOnMlEntity(answer, request, result, choices, role);
}

/** Returns the type of the named record if it belongs to another one, as in "call Gerard at Ballymore Creamery". */
export async function findTypeOf(parent: Row, request: BotQueryRequest): Promise<string | undefined> {
  const types = await findTypes(request, 'subject');
  const canBelong = await Promise.all(types.map((type) => canHaveRelated(type, parent)));
  return types.find((_, index) => canBelong[index]);
}
