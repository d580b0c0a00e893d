/*
 * Finds the records that belong to another record, such as the deals of a customer.
 * calculateContextQuery turns the relationship between the two types into a query name and
 * parameter values taken from the row. executeRelatedQuery then checks the user's conditions
 * against those values, chooses the search service or the server, and leaves a pagination key in
 * the result. handleContextQuery, fetchRelated and fetchPlanned run both steps in this order,
 * while fetchRelatedPage starts from a stored name and values, so further pages need no row. Empty
 * parameter values are the shared sign that a row has no link to the target type.
 */
import { Constants } from '../../constants/index.ts';
import { fetchPage } from '../../data/manager/fetchPage.ts';
import { finishChecks } from '../../data/manager/recordChecks.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import {
  getM2MQueryParams,
  getQueryParams,
  type RecordRequest,
  useBCRestFetchSource,
} from '../../definition/requestQueries.ts';
import { getListQuery } from '../../definition/shapes.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Query } from '../../model/query.ts';
import { groupConditions } from '../../model/querySet.ts';
import type { RelationshipDefinition } from '../../model/relationshipDefinition.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { isSearchOperator } from '../../search/query/operators.ts';
import { fetchListPage } from '../../search/service/listPages.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import type { QueryValues } from '../../util/values.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotQueryParam } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { BotEntity, BotLimits } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';
import { addActivityParams, getImpliedParams, getTypeConditions } from '../language/params.ts';
import { isElse } from '../language/pronouns.ts';
import { fetchGuests, findOfGuest } from './guests.ts';
import {
  fetchDetailRow,
  isSort,
  LIST_ORDER,
  queryNamesOf,
  toQueryParams,
  unknownRequest,
  withTotal,
  wordsToFind,
} from './queries.ts';
import { describeConditions, processDynamicQueryResults, type SearchTask } from './searchTask.ts';
import { logBotUsage } from './usage.ts';

const REL_TYPE_M2M = 'm2m';

const info = (text: string) => VKCoreLogger.getLogger().info(text);

/**
 * Looks in the definition of the first type, so swapping the arguments can give another relation
 * or undefined. That's why callers ask in both directions.
 */
async function relationOf(resource: string, other: string): Promise<RelationshipDefinition | undefined> {
  return (await MetadataProvider.getInstance()).findType(resource)?.getRelationships().get(other);
}

/**
 * Whether records of one type can belong to those of another, and whether such a record can filter a list of the first
 * type.
 */
export async function isRelated(resource: string, other: string) {
  const [relation, reverseRelation] = await Promise.all([relationOf(resource, other), relationOf(other, resource)]);
  // Without a relation, hasValidFilteringType is true too, because undefined differs from both
  // type names. It says something only together with hasRelationShip.
  return {
    hasRelationShip: relation !== undefined || reverseRelation !== undefined,
    hasValidFilteringType: relation?.type !== '12m' && reverseRelation?.type !== 'm21',
  };
}

/**
 * Throws if the types are unrelated, but returns undefined if no context type is given.
 */
export async function getRelatedContext(resource: string, contextResource?: string): Promise<Row | undefined> {
  if (!contextResource) return undefined;
  if (!(await isRelated(resource, contextResource)).hasRelationShip) {
    info(`The context requested does not exist${contextResource}`);
    throw unknownRequest(resource);
  }
  return BotContextManager.getInstance().getContextRow(contextResource);
}

/** Describes how to find the records of a type that belong to another record. */
export interface ContextQuery {
  readonly queryName: string;
  readonly query: Query | undefined;
  /**
   * Values that link the target records to the row. calculateContextQuery leaves out empty ones,
   * so an object without keys means that the row refers to nothing.
   */
  readonly params: QueryValues;
  /**
   * Helps to decide between server and search service. For a further page, it has just the
   * objectName.
   */
  readonly request: RecordRequest;
}

const mappingOf = (from: string, to: string) => ({ [from]: to });

/**
 * In each case, fieldMapping leads from the target's field to the one of the context row. The
 * reverse relation is defined on the target, so its two keys are swapped.
 */
async function findRelation(target: string, context: string) {
  const [relation, reverseRelation] = await Promise.all([relationOf(context, target), relationOf(target, context)]);
  if (relation) {
    const isSpecial = context === 'contacts' && (target === 'opportunities' || target === 'leads');
    if (isSpecial) info(`Special case relationship between contacts and ${target} so leaving queryName as ${context}`);
    // A 12m relation uses the query named after the context, so the deals of an account use
    // "accounts". Otherwise the row holds the key of the target, which "idBasedSearch" looks up.
    // For m2m, calculateContextQuery ignores this name.
    const queryName = relation.type === '12m' || isSpecial ? context : 'idBasedSearch';
    return { type: relation.type, queryName, fieldMapping: mappingOf(relation.targetKey, relation.sourceKey) };
  }
  // Reached only if contacts define no relation to leads. It takes precedence over a relation that
  // leads define.
  if (context === 'contacts' && target === 'leads') {
    return { type: 'm21', queryName: context, fieldMapping: mappingOf('PrimaryContactId', 'PartyId') };
  }
  // This type is seen from the target, so 12m and m21 have the opposite direction here. The caller
  // compares it with m2m alone, which is the same both ways.
  return {
    type: reverseRelation?.type,
    queryName: context,
    fieldMapping: reverseRelation ? mappingOf(reverseRelation.sourceKey, reverseRelation.targetKey) : {},
  };
}

export async function calculateContextQuery(target: string, context: string, row: Row): Promise<ContextQuery> {
  const { type, queryName, fieldMapping } = await findRelation(target, context);
  // Zero and false count as filled, so a plain truthiness check would lose valid values.
  const isFilled = ([, value]: [string, unknown]) => value !== undefined && value !== null && value !== '';
  const withoutEmptyValues = (params: QueryValues | undefined) =>
    Object.fromEntries(Object.entries(params ?? {}).filter(isFilled));
  if (type === REL_TYPE_M2M) {
    // The parameters are read from the detail record, because a row from a list may lack fields.
    // The row itself is used if no details are found.
    const whole = (await fetchDetailRow(row.currentValues, context)).rows[0] ?? row;
    const request = { objectName: target, row: whole, context: { parentState: { objectName: context } } };
    const query = await getListQuery(target, 'relatedSearch');
    return {
      queryName: 'relatedSearch',
      query,
      params: withoutEmptyValues(await getM2MQueryParams(request, query)),
      request,
    };
  }
  const request = { objectName: target, row, query: { name: [context], fieldMapping } };
  // Not every type has a query for a single key.
  const specificQuery = await getListQuery(target, queryName);
  const query = specificQuery ?? (await getListQuery(target, 'relatedSearch'));
  // The name has to match the query that was found, because executeRelatedQuery runs it by name
  // and stores that name for further pages.
  return {
    queryName: specificQuery ? queryName : 'relatedSearch',
    query,
    params: withoutEmptyValues(getQueryParams(target, query, request)),
    request,
  };
}

/**
 * Whether records of a type can belong to this record. A task without an opportunity, for example, can't have leads.
 */
export async function canHaveRelated(target: string, row: Row): Promise<boolean> {
  const context = row._getResourceName();
  if (context === target || !(await isRelated(target, context)).hasRelationShip) return false;
  // This works out the link without searching for target records, so the list can still be empty
  // after a true result.
  const { params } = await calculateContextQuery(target, context, row);
  // An appointment without a main contact can have others.
  return Object.keys(params).length > 0 || (target === 'contacts' && (await fetchGuests(row)) !== undefined);
}

interface RelatedSearch {
  readonly target: string;
  readonly context: string;
  readonly params?: readonly BotQueryParam[];
  /** Name that the records must have. */
  readonly searchText?: string | undefined;
  readonly offset?: number;
  readonly limit?: number | undefined;
  /**
   * Anything that isSort rejects is ignored, and LIST_ORDER applies.
   */
  readonly sort?: unknown;
}

/**
 * Removes conditions for attributes that refer to the record in context, because the search would use them instead of
 * that record. Returns undefined if the record doesn't meet them.
 */
function removeContextParams(
  params: readonly BotQueryParam[],
  context: QueryValues,
): readonly BotQueryParam[] | undefined {
  const isForContext = ({ id, operator }: BotQueryParam) => operator === 'in' && id in context;
  // Compares as text, because the value of "in" is a comma-separated list. With PartyId 7 in
  // context, "5,7" is met and "5,8" isn't.
  const isMet = ({ id, value }: BotQueryParam) => String(value).split(',').includes(String(context[id]));
  // Works on copies, because the caller's conditions are still needed for the pagination key.
  const conditions = params.map((param) => ({ ...param, value: param.value }));
  const groups = groupConditions(conditions, () => []).flatMap((alternatives) => {
    // One alternative that is met makes the whole group true, so the group disappears. An unmet
    // one is just removed from its group below.
    if (alternatives.some((param) => isForContext(param) && isMet(param))) return [];
    // The first remaining alternative gets "and", because the one that tied the group to the
    // previous group may be gone. A leftover "or" would merge the two groups.
    const [first, ...others] = alternatives.filter((param) => !isForContext(param));
    return [first ? [{ ...first, conjunction: 'and' as const }, ...others] : []];
  });
  // An empty group had nothing but unmet context conditions, so no record can match. For PartyId
  // 7, "in 5,8" alone gives undefined, but "in 5,8 or a name" keeps the name.
  return groups.some((alternatives) => alternatives.length === 0) ? undefined : groups.flat();
}

/**
 * Finds the records that belong to the one in context. Returns none if there are no conditions, because the server
 * would list all records of the type.
 */
export async function executeRelatedQuery(
  related: ContextQuery,
  { target, context, params = [], searchText, offset = 0, limit, sort }: RelatedSearch,
  result: BotQueryResult,
): Promise<CollectionOfRows> {
  if (Object.keys(related.params).length === 0) return new CollectionOfRows();
  const ownParams = removeContextParams(params, related.params);
  if (!ownParams) return new CollectionOfRows();
  // If there is such a condition, it ties the records to the contact in place of the relation. The
  // page below then uses the type's own queries without parameter values.
  const ofGuest = context === 'contacts' ? await findOfGuest(target, related.params) : undefined;
  const conditions = [
    ...addActivityParams(target, ownParams, result.isPersonEntityResolved),
    ...(await getTypeConditions(target)),
    ...(ofGuest ? [ofGuest] : []),
  ];
  const page = {
    resource: target,
    queryNames: ofGuest ? await queryNamesOf(target) : [related.queryName],
    queryValues: ofGuest ? {} : related.params,
    orderBy: LIST_ORDER,
    offset,
    limit: limit ?? BotLimits.BOT_YELT_FETCH_LIMIT,
    dynamicParams: toQueryParams(conditions),
    sort: isSort(sort) ? sort : undefined,
  };
  const fetchFromServer = (range = {}) =>
    fetchPage({ ...page, ...range, viewType: Constants.LIST_VIEW, source: Constants.DATA_FETCH_SOURCE_REMOTE });
  // The callback reads from offset 0, whatever page was requested.
  const fromServer = async () =>
    withTotal(await fetchFromServer(), (count) => fetchFromServer({ offset: 0, limit: count }));
  // The search service doesn't support alternatives, nor all operators.
  const isForServer =
    ownParams.some(({ operator, conjunction }) => conjunction === 'or' || !isSearchOperator(operator)) ||
    (await useBCRestFetchSource(related.request, related.query));
  const fromSearch = () => fetchListPage({ ...page, keywords: searchText });
  // If the search service fails, the server is asked instead. An error from the server reaches the
  // caller.
  const found = await finishChecks(await (isForServer ? fromServer() : fromSearch().catch(fromServer)));
  const { queryName, params: values } = related;
  const pageQuery = { queryName, params: values };
  // Keeps the conditions as they were passed in, without the type conditions added above, since a
  // further page goes through this method and adds them again.
  result.paginationKey = BotRestRequest.getRelatedRestRequestPageKey(target, context, pageQuery, params);
  return found;
}

/** Returns the first records of a type that belong to a record. An appointment can have several contacts. */
export async function fetchRelated(target: string, row: Row): Promise<CollectionOfRows> {
  const guests = target === 'contacts' ? await fetchGuests(row) : undefined;
  // An empty collection is returned too. Only undefined leads on to the relation query.
  if (guests) return guests;
  const context = row._getResourceName();
  const query = await calculateContextQuery(target, context, row);
  return executeRelatedQuery(query, { target, context }, new BotQueryResult());
}

/** Returns the appointments that are ahead with a customer, or with the one of another record. */
export async function fetchPlanned(row: Row): Promise<CollectionOfRows> {
  const isAccount = row._getResourceName() === 'accounts';
  const hasAccount = !isAccount && (await canHaveRelated('accounts', row));
  // A record that can't have an account stands for itself, such as a contact without a company. If
  // the account can't be found, the result is empty.
  const account = hasAccount ? (await fetchRelated('accounts', row)).rows[0] : row;
  const [target, context] = ['appointments', account?._getResourceName() ?? ''];
  if (!account || !(await canHaveRelated(target, account))) return new CollectionOfRows();
  const params = await getImpliedParams(target, [], true);
  return executeRelatedQuery(
    await calculateContextQuery(target, context, account),
    { target, context, params },
    new BotQueryResult(),
  );
}

/** After Hugh Hayes, "who else works there" is about the others, unless there are none. */
function leaveOutKnown(found: CollectionOfRows, resource: string): void {
  const known = BotContextManager.getInstance().getContextRow(resource)?.getUniqueKey();
  const others = found.rows.filter((row) => row.getUniqueKey() !== known);
  // Nothing changes if the known record is the only one, or isn't among the rows.
  if (others.length === 0 || others.length === found.rows.length) return;
  const { totalResults } = found;
  // Changes the collection in place. One record is left out, so a total of 8 becomes 7, and an
  // unknown total stays unknown.
  Object.assign(found, { rows: others, totalResults: totalResults === undefined ? undefined : totalResults - 1 });
}

/** Answers with the records that belong to the request's parent, and meet its conditions. */
export async function handleContextQuery({ request, result }: SearchTask): Promise<BotQueryResult> {
  const { resource, parent, params, furtherProcessing, recordName } = request;
  if (!resource || !parent) throw unknownRequest(resource);
  // The contacts of a person are their colleagues.
  const isColleague = resource === 'contacts' && parent._getResourceName() === resource;
  // Colleagues are found through the person's first account. Without one, the person stays the
  // owner.
  const [owner = parent] = isColleague ? (await fetchRelated('accounts', parent)).rows : [];
  const context = owner._getResourceName();
  // Called for its check: it throws for unrelated types before anything is fetched. The returned
  // row isn't needed.
  await getRelatedContext(resource, context);
  // Implied conditions are for plain lists. A named record, a requested field or a ranking could
  // otherwise miss its record.
  const isList = !furtherProcessing && !recordName && request.requestedFields.length === 0;
  const allParams = isList ? [...params, ...(await getImpliedParams(resource, params, true))] : params;
  const keyName = parent.getDefinition().getTypeDefinition().getPrimaryKey();
  const others = isColleague ? [new BotQueryParam(keyName, 'notequals', parent.getPrimaryKeyValue())] : [];
  const searchText = recordName && wordsToFind(recordName, resource).join(' ');
  const page = { target: resource, context, params: [...allParams, ...others], searchText };
  // The ranking is applied to the fetched rows afterwards, so it considers up to 100 records
  // instead of a normal page.
  const order = furtherProcessing && { limit: 100, sort: furtherProcessing.sort };
  const found = await executeRelatedQuery(
    await calculateContextQuery(resource, context, owner),
    { ...page, ...order },
    result,
  );
  logBotUsage(resource, UsageAction.BOT_CONTEXT_QUERY);
  // The processed rows no longer correspond to a page of the query, so loading more would continue
  // from the wrong place.
  if (furtherProcessing) result.paginationKey = undefined;
  result.resource = resource;
  result.parentResource = context;
  result.parentRecordName = parent.getPrimaryDisplayAttributeName();
  // Describes allParams without the condition that excludes the person, which the user didn't ask
  // for.
  if (allParams.length > 0) describeConditions({ request, result }, allParams);
  // Has to come before setRows, so that the answer and any ranking are based on the reduced rows.
  if (textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isElse)) leaveOutKnown(found, resource);
  result.setRows(resource, furtherProcessing ? processDynamicQueryResults(request, found) : found);
  return result;
}

/** Fetches another page of the records that belong to another one. */
export async function fetchRelatedPage(
  resource: string,
  context: string,
  storedQuery: unknown,
  conditions: readonly BotQueryParam[],
  offset: number,
  result: BotQueryResult,
): Promise<CollectionOfRows | undefined> {
  // Undefined means that the stored value isn't a related query, unlike an empty collection, which
  // means that no records were found.
  if (!isObject(storedQuery) || typeof storedQuery.queryName !== 'string' || !isObject(storedQuery.params))
    return undefined;
  const { queryName, params } = storedQuery;
  const query = await getListQuery(resource, queryName);
  const contextQuery = { queryName, query, params, request: { objectName: resource } };
  // No sort or limit is passed, so further pages use LIST_ORDER and the default page size.
  return executeRelatedQuery(contextQuery, { target: resource, context, offset, params: conditions }, result);
}
