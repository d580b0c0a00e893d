import { isObject } from '../../runtime/isObject.ts';
import { type BotContext, Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities, FullMatch } from '../contract/botResponse.ts';
import { MessageUserAction, PickOneUserAction } from '../contract/userActions.ts';
import { BotEntity, BotPostbackActionType, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { toSameScale } from '../language/amounts.ts';
import {
  findPartOfDay,
  matchesOf,
  namesOf,
  placeEntities,
  replaceEntities,
  selectEntities,
  textsOf,
  toLastDays,
  valuesOf,
  withoutDays,
} from '../language/entities.ts';
import { getEntityMapping, loadEntityMap } from '../language/entityMap.ts';
import { implied, isPossessive, isTheir, limitsList } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { joinParam } from '../transform/joinParams.ts';
import { readConditions } from '../transform/params.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { getSelectedRow, getTopic, isOnlyListed } from './references.ts';
import { canHaveRelated } from './related.ts';
import type { SearchTask } from './searchTask.ts';
import { handlePageRequests, hasMoreToShow } from './turnPage.ts';

const { DATE_ENTITY, DURATION_ENTITY, CITY_ENTITY, COUNTY_ENTITY } = BotEntity;
const DAY = 24 * 60 * 60 * 1000;
const dayEntities: readonly string[] = [DATE_ENTITY, DURATION_ENTITY];
/** Values that the next list keeps, unless the user says another one of the same group. */
const scopes: readonly (readonly string[])[] = [dayEntities, placeEntities, [BotEntity.VK_MINE]];

/** Handles "show more" like the button for the next page. */
export async function showMore(): Promise<BotQueryResult> {
  const pending = BotConversationHandler.getInstance().getLastConversation();
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const shown = pending?.response.userAction instanceof PickOneUserAction ? pending.response : list?.response;
  const rows = shown?.getRows();
  if (shown?.paginationKey && rows && hasMoreToShow(rows)) {
    const { resource: resourceName, paginationKey: pageKey } = shown;
    const userRelevantSearch = list?.request.userRelevantSearch;
    const type = BotPostbackActionType.NEXT_PAGE;
    const page = await handlePageRequests({ type, offset: rows.offset, pageKey, resourceName, userRelevantSearch });
    if (page) return page;
  }
  const userAction = new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE);
  userAction.message = 'no_more_records';
  return Object.assign(new BotQueryResult(), { userAction });
}

/** After "deals over 50k", "over 100" means 100,000. */
function scaleLimit(earlier: readonly BotQueryParam[], param: BotQueryParam, values: BotEntities): BotQueryParam {
  const previous = Number(earlier.find(({ id }) => id === param.id)?.value);
  const value = typeof param.value === 'number' ? toSameScale(param.value, previous, values) : param.value;
  return value === param.value ? param : Object.assign(param, { value });
}

/** Combines "over 50k" with "and under 100k". Other conditions replace earlier ones for the same field. */
function combine(earlier: readonly BotQueryParam[], param: BotQueryParam): BotQueryParam {
  const isLimit = ({ operator }: BotQueryParam) => /^(?:gte?|lte?)$/.test(operator);
  const other = earlier.find(({ id }) => id === param.id);
  if (!other || !isLimit(other) || !isLimit(param) || other.operator[0] === param.operator[0]) return param;
  return joinParam(other, param) ?? param;
}

/** Returns the same list without its conditions, except for its owner. */
const toWholeList = ({ request: { parent }, response }: BotContext): BotContext => ({
  request: Object.assign(new BotQueryRequest(), { resource: response.resource, parent }),
  response,
});

/** Whether no record of the list can meet further conditions, as in "won deals" and "how many are in negotiation". */
async function isAboutOthers({ request, response }: BotContext, values: BotEntities): Promise<boolean> {
  const { resource = '' } = response;
  const map = await loadEntityMap();
  const common = namesOf(request.values).flatMap(
    (entity) => getEntityMapping(entity, resource, map)?.commonAttributes ?? [],
  );
  if (common.length === 0) return false;
  const { params } = await readConditions(values, { resource, isElastic: true }, map);
  return params.some(({ id }) => common.includes(id));
}

/**
 * Returns the list that the user filters. After "what did I do yesterday", and no records, "and last week" replaces the
 * day, and after "deals at Kerrigan", "and Ballymore" the customer. Other conditions would leave the list empty, so
 * they belong to the one before, or to all records of the type in that place.
 */
async function findFilteredList({
  values,
  recordName,
  parentRecordName,
}: BotQueryRequest): Promise<BotContext | undefined> {
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const [missing] = Mentions.getInstance().missing;
  if (!missing) return list && (await isAboutOthers(list, values)) ? toWholeList(list) : list;
  const { resource } = missing.response;
  const { params } = await readConditions(values, { resource, isElastic: true }, await loadEntityMap());
  const { parent, params: missedParams } = missing.request;
  const replacesOwner = parent !== undefined && (recordName ?? parentRecordName) !== undefined;
  const replacesOne = params.some(({ id }) => missedParams.some((param) => param.id === id));
  if (replacesOwner || replacesOne) return missing;
  // After "deals in Mallow" and "only the overdue ones", "over 50k" is about Mallow, but not after "overdue deals".
  const isSameOwner = list?.request.parent?.getUniqueKey() === parent?.getUniqueKey();
  const isOfList =
    list !== missing && isSameOwner && list?.request.params.every((param) => missedParams.includes(param));
  const isLimit = textsOf(values, BotEntity.STOPWORDS_ENTITY).some(limitsList);
  // After "hot leads in Mayo" or "in Mayo?", "from the web" is still about Mayo.
  const places = await getPlaceAttributes(resource ?? '');
  const missedPlaces = missedParams.filter(({ id }) => places.includes(id));
  if (list && ((isLimit && isSameOwner) || (isOfList && list.response.resource === resource))) {
    const params = [...new Set([...list.request.params, ...missedPlaces])];
    return { ...list, request: Object.assign(list.request.clone(), { params }) };
  }
  const whole = toWholeList(missing);
  whole.request.params = missedPlaces;
  return whole;
}

const isOver = ({ values, furtherProcessing }: BotQueryRequest): boolean =>
  furtherProcessing?.key === 'lastAppointment' ||
  valuesOf(values, DATE_ENTITY, DURATION_ENTITY).some(
    (days) => isObject(days) && Number(days.endDate) < new Date().setHours(0, 0, 0, 0),
  );

/** Whether the days of these records are never ahead: that of the last contact, or of a visit that is over. */
const isPast = (resource: string | undefined) => resource === 'accounts' || resource === 'callReports';

/** Whether the days of these records are those of the last contact, or of their creation. */
const isNeverAhead = (resource: string | undefined) => resource === 'accounts' || resource === 'leads';

/** Whether a record of this type can't have these days, as in "customers in Mallow" and "and tomorrow". */
export function isNeverOn(resource: string | undefined, values: BotEntities): boolean {
  const [day] = valuesOf(toLastDays(values), DATE_ENTITY, DURATION_ENTITY);
  return isPast(resource) && isObject(day) && Number(day.startDate) > Date.now();
}

/** Returns the attributes for towns and counties. "And in Cork" replaces "in Dingle", whichever of them is a county. */
async function getPlaceAttributes(resource: string): Promise<readonly string[]> {
  const map = await loadEntityMap();
  return [CITY_ENTITY, COUNTY_ENTITY].flatMap(
    (entity) => getEntityMapping(entity, resource, map)?.params?.map(({ attribute }) => attribute) ?? [],
  );
}

/** Returns the request for a list with further conditions. If the list can't have them, returns the user's words. */
async function addConditions(
  request: BotQueryRequest,
  { request: earlier, response }: BotContext,
): Promise<BotQueryRequest | readonly string[]> {
  const { resource = '' } = response;
  const [days] = valuesOf(earlier.values, DATE_ENTITY, DURATION_ENTITY);
  const values = isOver(earlier) || isPast(resource) ? toLastDays(request.values) : request.values;
  // After "appointments next week", "in the morning" can't be searched.
  const partOfDay = isObject(days) && Number(days.endDate) - Number(days.startDate) > DAY && findPartOfDay(values);
  if (partOfDay) return [partOfDay];
  const { recordTypes, parentRecordName, parentTypes } = request;
  // "And Una Egan in Kinsale" says which Una Egan is meant, and not where the appointments are.
  const isOfPerson = resource !== 'contacts' && [...recordTypes, ...parentTypes].includes('contacts');
  const conditions = isOfPerson ? selectEntities(values, ({ entityName }) => entityName !== CITY_ENTITY) : values;
  const target = { resource, isElastic: true };
  const { params, unusableWords } = await readConditions(conditions, target, await loadEntityMap());
  if (unusableWords.length > 0) return unusableWords;
  // After a list of accounts, "only for Mallow Creamery" is one of them.
  const isOneOfThem = parentTypes.includes(resource) && (resource === 'accounts' || !parentTypes.includes('accounts'));
  const recordName = request.recordName ?? (isOneOfThem ? parentRecordName : undefined);
  // After "Hugh Hayes" and "the one in Tuam", "the one in Tramore" is another one.
  const next = Object.assign(earlier.clone(), { resource, subject: undefined });
  const filtered = params.map(({ id }) => id);
  const places = await getPlaceAttributes(resource);
  const replaced = filtered.some((id) => places.includes(id)) ? [...filtered, ...places] : filtered;
  next.params = [
    ...next.params.filter(({ id }) => !replaced.includes(id)),
    // After "my last visit", its limit "until now" no longer matters.
    ...params
      .map((param) => scaleLimit(next.params, param, values))
      .map((param) => (earlier.furtherProcessing ? param : combine(next.params, param))),
  ];
  next.furtherProcessing = undefined;
  // After the saved search "Customers", "now prospects" are other accounts.
  if (filtered.some((id) => earlier.savedSearch?.namedAttributes?.includes(id))) next.savedSearch = undefined;
  // "Customers in Galway" > "and in Mayo" > "prospects there"
  const renewed = [dayEntities, placeEntities].filter((names) => valuesOf(values, ...names).length > 0).flat();
  if (renewed.length > 0) next.values = replaceEntities(earlier.values, values, renewed);
  const name = recordName ?? parentRecordName;
  if (name && next.savedSearch) {
    // Saved searches can only have conditions for fields.
    const isCompany = [...recordTypes, ...parentTypes].includes('accounts');
    const word = resource === 'accounts' ? 'Name' : isCompany ? 'Account' : 'Contact';
    const attribute = await resolveAttribute(word, resource, await loadEntityMap());
    if (!attribute) return [name];
    next.params = [...next.params, new BotQueryParam(attribute, 'contains', name, 0, 'and', name)];
    return next;
  }
  // Accounts only have their own names, as in "only the meat ones".
  const isOwnName = recordTypes.length === 0 || recordTypes.includes(resource) || resource === 'accounts';
  // "When did I last see Aoife" > "and Ronan"
  const furtherProcessing = params.length === 0 ? earlier.furtherProcessing : undefined;
  if (recordName && isOwnName) next.recordName = recordName;
  else if (recordName ?? parentRecordName) {
    const [parentName, types] = recordName ? [recordName, recordTypes] : [parentRecordName, parentTypes];
    Object.assign(next, { parentRecordName: parentName, parentTypes: types, parent: undefined, furtherProcessing });
  }
  // "Any tasks for her" > "and for him". But "show them" means the list itself.
  else if (request.intentType === 'FILTER_SALES_RECORDS' && isPossessive(request.pronoun)) {
    const { pronoun } = request;
    Object.assign(next, {
      pronoun,
      parentRecordName: undefined,
      parentTypes: [],
      parent: undefined,
      furtherProcessing,
    });
  }
  return next;
}

/**
 * Returns the requests for all lists of the last answer with further conditions. After appointments and tasks, "only
 * high priority" is only about the tasks. Empty if the last answer had a single list.
 */
export async function filterAnsweredLists({ request }: SearchTask): Promise<readonly BotQueryRequest[]> {
  const { lists, missing } = Mentions.getInstance();
  const answeredLists = missing.length > 0 ? missing : lists;
  if (answeredLists.length < 2) return [];
  const isContinued = request.intentType === 'FILTER_SALES_RECORDS' || isDay({ request });
  if (!isContinued) return [];
  const isMeant = ({ response }: BotContext) => !request.resource || response.resource === request.resource;
  const requests = await Promise.all(answeredLists.filter(isMeant).map((list) => addConditions(request, list)));
  return requests.filter((next) => next instanceof BotQueryRequest);
}

/**
 * Lets a request for records of another type keep the place, the days and the customer of the last list, as in "and tasks"
 * after "appointments in Limerick next week". Returns the user's words for what these records don't have. Undefined if the
 * list is about all places and days.
 */
async function keepScope(
  request: BotQueryRequest,
  { request: earlier }: BotContext,
): Promise<readonly string[] | undefined> {
  const kept = scopes.filter((names) => valuesOf(request.values, ...names).length === 0).flat();
  const values = selectEntities(earlier.values, ({ entityName }) => kept.includes(entityName));
  if (namesOf(values).length === 0) return undefined;
  const target = { resource: request.resource, isElastic: true };
  const isAhead = valuesOf(values, ...dayEntities).some((day) => isObject(day) && Number(day.startDate) > Date.now());
  const usable = isAhead && isNeverAhead(request.resource) ? withoutDays(values) : values;
  const { params, unusableWords } = await readConditions(usable, target, await loadEntityMap());
  const isNew = ({ id }: BotQueryParam) => !request.params.some((param) => param.id === id);
  request.params = [...params.filter(isNew), ...request.params];
  request.values = replaceEntities(request.values, values, kept);
  request.parent ??= earlier.parent;
  const days =
    usable === values ? [] : matchesOf(values, ...dayEntities).map(({ originalString }) => originalString.trim());
  return [...unusableWords, ...days];
}

/** Lets "and tasks" after "appointments with Hugh Twomey" be about him, too, even if several people have this name. */
function keepName(request: BotQueryRequest, { values, params }: BotQueryRequest): void {
  const isSearched = ({ isParent, value }: FullMatch) => isParent && params.some(({ words }) => words === value);
  const name = matchesOf(values, BotEntity.VK_RECORD_NAME).find(isSearched);
  if (!name || (request.recordName ?? request.parentRecordName ?? request.pronoun)) return;
  Object.assign(request, { parentRecordName: String(name.value), parentTypes: name.resources ?? [] });
  request.values = replaceEntities(request.values, values, [BotEntity.VK_RECORD_NAME]);
}

/**
 * Whether the requested records belong to the selected one. After "show me Shannon Valley Meats", "any open deals" no
 * longer belongs to the list of another customer, nor to the one that only contains the boning hall deal after its name.
 */
async function isOfSelected(resource: string, list: BotContext | undefined): Promise<boolean> {
  const selected = getSelectedRow();
  if (!selected) return false;
  if (!isOnlyListed(selected)) return canHaveRelated(resource, selected);
  return list?.request.recordName !== undefined && selected._getResourceName() === resource;
}

/**
 * Lets a question keep the scope of the last one, as in "and how many open deals" after "customers in Kerry". Returns the
 * user's words for what the requested records don't have.
 */
export async function continueQuestion(request: BotQueryRequest): Promise<readonly string[] | undefined> {
  const list = Mentions.getInstance().missing[0] ?? BotMultiRowContextHandler.getInstance().getContext();
  // "And their deals" are those of the customer whom the conversation is about, if there's one.
  const isTheirs = textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isTheir) && (await getTopic(implied.their));
  const isOther = isTheirs || (await isOfSelected(request.resource ?? '', list));
  if (list && !isOther) keepName(request, list.request);
  const omittedWords = list && !isOther ? await keepScope(request, list) : undefined;
  // "The quality manager" is that of the company which the conversation is about, but "due today" is the user's own.
  if (!omittedWords && valuesOf(request.values, DATE_ENTITY, DURATION_ENTITY).length === 0)
    request.textPronoun = implied.there;
  return omittedWords;
}

export async function answerNextQuestion({ request, answer, result }: SearchTask): Promise<BotQueryResult> {
  const omittedWords = await continueQuestion(request);
  return Object.assign(await processBotQueryRequest(answer, request, result), { omittedWords });
}

/** Adds conditions to the last list, as in "only the ones in Mallow". */
export async function filterList(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer, result } = task;
  const list = await findFilteredList(request);
  const resource = list?.response.resource;
  const isOther = request.resource !== undefined && request.resource !== resource;
  if (isOther || (request.resource && (await isOfSelected(request.resource, list)))) return answerNextQuestion(task);
  // People to choose from for a task or call can't be found again by that request.
  const { method, deviceAction, resource: searched = resource } = list?.request ?? {};
  if (!list || !resource || method !== 'GET' || deviceAction || searched !== resource)
    return createNotUnderstood([request.utterance]);
  const next = await addConditions(request, list);
  return next instanceof BotQueryRequest ? processBotQueryRequest(answer, next, result) : createNotUnderstood(next);
}

/**
 * Whether a day replaces the one of the last list, or limits the list of a customer. Otherwise, the user asks what they
 * have on that day.
 */
export async function isListOfDay({ intentType, values }: BotQueryRequest): Promise<boolean> {
  const list = Mentions.getInstance().missing[0] ?? BotMultiRowContextHandler.getInstance().getContext();
  if (isNeverOn(list?.response.resource, values)) return false;
  if (list && intentType === 'FILTER_SALES_RECORDS') return true;
  const days = { resource: list?.response.resource, isElastic: true };
  const { params } = await readConditions(values, days, await loadEntityMap());
  const selected = getSelectedRow();
  const isOfCustomer = list?.request.parent !== undefined && (!selected || isOnlyListed(selected));
  return params.some(({ id }) => isOfCustomer || list?.request.params.some((param) => param.id === id));
}

/** Whether the user only says a day, or a period. "The fifth" is an item of the list, but "the 5th" can be a day. */
export const isDay = ({ request }: Pick<SearchTask, 'request'>): boolean =>
  (request.index < 0 || /\d/.test(request.utterance)) &&
  !request.resource &&
  !request.recordName &&
  !request.isFieldQuery &&
  request.method === 'GET' &&
  valuesOf(request.values, DATE_ENTITY, DURATION_ENTITY).some(isObject);
