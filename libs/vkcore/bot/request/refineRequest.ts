import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { activityTypes, constructBotEntities, matchesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { isSameName } from '../language/phrases.ts';
import { readParams } from '../transform/params.ts';
import { continuesRequest } from '../transform/selection.ts';
import { search } from './queries.ts';
import { onlyRow } from './rows.ts';
import { findAccountsIn } from './search.ts';

/** Returns the conditions of a list with new ones. A new condition replaces those on the same field. */
export const replaceConditions = (
  conditions: readonly BotQueryParam[],
  newConditions: readonly BotQueryParam[],
): BotQueryParam[] => [
  ...conditions.filter(({ id }) => !newConditions.some((condition) => condition.id === id)),
  ...newConditions,
];

/**
 * Returns the name in the last search. Undefined if nothing was found because no customer has this name: repeating it would
 * never find anything.
 */
export async function getKeptName(): Promise<string | undefined> {
  const { request, response } = BotMultiRowContextHandler.getInstance().lastSearch ?? {};
  const words = request?.recordName;
  if (!words || response?.getRows()?.rows.length) return words;
  const find = (resource: string) => search({ resource, words, limit: 1 });
  const found = await Promise.all(['accounts', 'contacts'].map(find));
  return found.some(({ rows }) => rows.length > 0) ? words : undefined;
}

/**
 * Returns the last search with changes, as in "and prospects?", "bigger than 50k", "and next month?" or "and in Cork?".
 * Everything else stays: the type, the place, the customer, the other conditions and the order. Undefined if there was no
 * search.
 */
export function refineLastSearch(changes: Partial<BotQueryRequest>): BotQueryRequest | undefined {
  const { request, response, owner } = BotMultiRowContextHandler.getInstance().lastSearch ?? {};
  if (!request || !response?.resource) return undefined;
  const { resource } = response;
  const rows = request.furtherProcessing?.limit ? response.getRows()?.rows : undefined;
  const key = rows?.[0]?.getDefinition().getTypeDefinition().primaryKey;
  // After "my five biggest deals", "which closes first" is about these five.
  const listed =
    rows && rows.length > 1 && key
      ? [new BotQueryParam(key, 'in', rows.map((row) => row.getPrimaryKeyValue()).join(','))]
      : [];
  const next = Object.assign(request.clone(), {
    resource,
    // Its words would otherwise be searched again.
    utterance: '',
    canGuessBotResource: false,
    ...changes,
    ...(listed.length > 0 && { params: [...(changes.params ?? request.params), ...listed] }),
  });
  // A new name or place replaces the customer.
  if (!owner || changes.botResource) return next;
  return Object.assign(next, { recordName: undefined, botResource: withOwner(next, owner) });
}

/** Makes a customer the context again, because the user may have opened another one since the search. */
function withOwner({ botResource }: BotQueryRequest, owner: Row): BotQueryRequest['botResource'] {
  const resource = owner._getResourceName();
  const shown = Object.assign(new BotQueryResult(), { resource });
  shown.setRows(resource, onlyRow(owner));
  const request = Object.assign(new BotQueryRequest(), { resource });
  BotContextManager.getInstance().setContextByResponse(shown, request);
  return { ...botResource, context: { resource } };
}

/** Whether a question such as "and leads?", "leads?", "any visits" or "no, a deal" needs the one before it. */
const isShortQuestion = (answer: IBotResponse): boolean =>
  continuesRequest(answer) ||
  /^(?:\p{L}+\s*\?|(?:(?:just|only) the )\p{L}+[\s.!]*|(?:any (?:open )?|(?:(?:no|sorry|actually)[\s,]+)+an? )\p{L}+[\s?.!]*)$/iu.test(
    answer.query.trim(),
  );

/** Matches "there" as a place, unlike the one in "are there any leads". */
const therePattern =
  /(?<!\b(?:is|are|was|were) )\bthere\b|\b(?:am|are) (?:i|we) (?:back )?there\b|\b(?:what|which|how many) .*\bare there[\s?.!]*$/i;
const pronounPattern = /\b(?:they|them|their)\b/i;

/**
 * Lets questions about another type keep the customer or place of the last search: after "deals in Tralee", "and leads?" and
 * "any meetings there next week" mean those in Tralee.
 */
export async function inheritOwner(answer: IBotResponse, request: BotQueryRequest): Promise<void> {
  const { method, resource, recordName, child, deviceAction, requestedFields, predefinedQuery, botResource } = request;
  const { isSearchLatest, lastSearch } = BotMultiRowContextHandler.getInstance();
  const isPlain = method === 'GET' && !recordName && !child && !deviceAction && !requestedFields[0] && !predefinedQuery;
  if (!isPlain || !resource || botResource?.context || !isSearchLatest || !lastSearch) return;
  const isPlace = therePattern.test(answer.query);
  const isContinuation = isShortQuestion(answer);
  if (!isPlace && !isContinuation && !pronounPattern.test(answer.query)) return;
  const { owner, request: earlier, response } = lastSearch;
  if (owner && owner._getResourceName() !== resource) {
    request.botResource = withOwner(request, owner);
    return;
  }
  const name = earlier.recordName;
  // After "customers in Adare" has found a single one, its deals are meant.
  const isCustomer = response.resource === 'accounts' && response.getRows()?.rows.length === 1;
  const local = name && !isCustomer ? await findAccountsIn(name) : undefined;
  // "Them" can only mean a customer, not a place.
  const isNamed = local?.some((row) => isSameName(row.getPrimaryDisplayAttributeName(), name ?? ''));
  if (!local || !(isPlace || isContinuation || isNamed)) return;
  Object.assign(request, { recordName: name, utterance: '', intentType: 'GET_SALES_RECORDS' });
}

/** Lets "and the tasks?" keep the day of "what's on tomorrow". Other types have dates with another meaning. */
export async function inheritPeriod(answer: IBotResponse, request: BotQueryRequest): Promise<void> {
  const { resource, method, child, isFieldQuery, deviceAction, params, recordName } = request;
  const { lastPeriods, lastSearch, isSearchLatest } = BotMultiRowContextHandler.getInstance();
  // "And how many calls" has a type, but no day.
  const hasDay = params.some(({ id }) => id.endsWith('Date'));
  const isPlain = method === 'GET' && !child && !isFieldQuery && !deviceAction && !recordName && !hasDay;
  const earlierType = lastSearch?.response.resource;
  const areActivities = activityTypes.includes(resource) && activityTypes.includes(earlierType);
  if (!isPlain || !lastPeriods || !isSearchLatest || !areActivities || resource === earlierType) return;
  // "And tasks for Kerrigan" and "and their tasks" aren't about the day.
  const isNamed = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).length > 0;
  if (isNamed || /\b(?:their|them|his|her)\b/i.test(answer.query) || !isShortQuestion(answer)) return;
  const periods = await readParams(
    lastPeriods,
    Object.assign(request.clone(), { utterance: '' }),
    await loadEntityMap(),
  );
  request.params = [...params, ...periods];
}

/**
 * Names the only customer in the place of the last search whom "the creamery" can mean. After "customers in Kilkenny", that
 * isn't a creamery somewhere else.
 */
export async function findLocalCustomer({ query }: IBotResponse, request: BotQueryRequest): Promise<void> {
  const { recordName: words, method, canGuessBotResource } = request;
  const { isSearchLatest, lastSearch } = BotMultiRowContextHandler.getInstance();
  const place = lastSearch?.response.resource === 'accounts' ? lastSearch.request.recordName : undefined;
  const isDescription = words !== undefined && /^\p{Ll}/u.test(words) && query.includes(` the ${words}`);
  if (method !== 'GET' || !canGuessBotResource || !isSearchLatest || !place || !isDescription) return;
  const { rows } = await search({ resource: 'accounts', words: `${place} ${words}`, limit: 2 });
  const name = rows.length === 1 ? rows[0]?.getPrimaryDisplayAttributeName() : undefined;
  if (name) Object.assign(request, { recordName: name, utterance: `show ${name}` });
}
