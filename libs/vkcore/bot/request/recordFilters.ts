/*
 * Narrows a list of records by conditions on related records of another type. It first turns the
 * filters into a set of primary keys, then repeats the plain request with those keys as one more
 * condition, so that the caller's function still builds the answer. If the keys can't be
 * determined, the unfiltered list is returned with the words of the filters in earlierConditions.
 * An answer that is empty or has rows outside the set is replaced by an empty one. Either way, the
 * filters stay on the result and go into the stored context.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, type BotQueryRequest, type RecordFilter } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { DynamicParamsResponseType, SavedSearchResponseType } from '../contract/responseTypes.ts';
import { BotResponseTypes } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { addActivityParams } from '../language/params.ts';
import { fetchAllPages } from './pages.ts';
import { search } from './queries.ts';

/** Maximum number of records that are compared with those of another type. */
const MAX_COMPARED = 500;

/** Answers a request that has no record filters. */
type AnswerPlainRequest = (request: BotQueryRequest) => Promise<BotQueryResult>;

/** Returns the keys of the records that meet a request's record filters. Undefined if there are too many to compare. */
async function findMatchingKeys(
  request: BotQueryRequest,
  answerPlain: AnswerPlainRequest,
): Promise<ReadonlySet<unknown> | undefined> {
  const { resource = '', recordFilters, recordName, params } = request;
  const metadata = await MetadataProvider.getInstance();
  const listKeys = async () => {
    // The clone leaves the filters on the caller's request, which are still being worked through.
    const list = await answerPlain(Object.assign(request.clone(), { recordFilters: [] }));
    const rows = list.getRows()?.hasMore ? await fetchAllPages(list) : list.getRows();
    return (rows?.rows ?? []).map((row) => row.getPrimaryKeyValue());
  };
  const findAll = async () => {
    const all = await search({ resource, params, limit: MAX_COMPARED });
    // If the conditions alone match more than 500 records, the name gets a second try, this time
    // without the conditions. If that is too many as well, undefined makes the caller give up
    // instead of comparing a part of the records.
    const found = all.hasMore && recordName ? await search({ resource, words: recordName, limit: MAX_COMPARED }) : all;
    return found.hasMore ? undefined : found.rows.map((row) => row.getPrimaryKeyValue());
  };
  // Undefined means that no filter has narrowed the list yet, while an empty array means that
  // nothing is left. Each filter starts from the keys of the previous one.
  let keys: readonly unknown[] | undefined;
  // "The biggest deal" compares the records that meet the other conditions.
  const isComparison = ({ sort, kind }: RecordFilter) => Number(sort !== undefined || kind === 'most');
  // The sort works on a copy and is stable, so recordFilters keeps its order, from which the
  // search text is built later.
  const filters = recordFilters.toSorted((one, other) => isComparison(one) - isComparison(other));
  for (const filter of filters) {
    if (filter.kind === 'except') {
      const { keys: excluded = new Set() } = filter;
      keys = (keys ?? (await listKeys())).filter((each) => !excluded.has(each));
      continue;
    }
    const conditions = addActivityParams(filter.resource, filter.params);
    const page = { resource: filter.resource, params: conditions, limit: MAX_COMPARED, sort: filter.sort };
    const found = await search({ ...page, ...(filter.name && { words: filter.name }) });
    const ownerKey = metadata.findType(filter.resource)?.getReferences().get(resource)?.sourceKey;
    // With more pages left, the counts below would be too low. Without a reference to the
    // requested type, the found records can't be assigned to owners.
    if (found.hasMore || !ownerKey) return undefined;
    // Duplicates have to stay, because countOf counts how often an owner occurs.
    const owners = found.rows.map((row) => row.get(ownerKey)).filter(Boolean);
    const owning = new Set(owners);
    if (filter.sort) {
      const matching = keys && new Set(keys);
      const listed = new Set((await listKeys()).filter((each) => !matching || matching.has(each)));
      // The owners are still in the order of the search, so the first listed one wins. With owners
      // 7, 3, 7 and listed keys 3 and 5, the result is 3.
      keys = [owners.find((each) => listed.has(each))];
      continue;
    }
    const countOf = (key: unknown) => owners.filter((each) => each === key).length;
    // For "some", only records that own a match are candidates. The other kinds need records with
    // a count of 0 too, which don't occur among the owners.
    const candidates = keys ?? (filter.kind === 'some' ? [...owning] : await findAll());
    if (!candidates) return undefined;
    const [minimum, maximum] = filter.limits;
    const isMatch = (count: number) => minimum <= count && count <= maximum;
    // With limits 1 and 3, "some" keeps counts from 1 to 3, and "none" keeps 0 or 4.
    keys = candidates.filter((each) => isMatch(countOf(each)) === (filter.kind !== 'none'));
    if (filter.kind !== 'most') continue;
    const matching = new Set(keys);
    // Only listed records compete, so one outside the list can't set the maximum. Ties all stay:
    // counts 4, 4 and 2 keep the first two.
    const listed = (await listKeys()).filter((each) => matching.has(each));
    const most = Math.max(...listed.map(countOf));
    keys = listed.filter((each) => countOf(each) === most);
  }
  return new Set(keys);
}

/** Creates the answer that no listed record meets a request's record filters. */
function createNothing(request: BotQueryRequest, searchText: string, found: BotQueryResult): BotQueryResult {
  const { resource = '' } = request;
  const { responseType } = found;
  const conditions = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
  // The fallback uses the request's own conditions, without the list of keys that is only added to
  // the plan.
  conditions.dynamicParams =
    responseType instanceof DynamicParamsResponseType ? [...(responseType.dynamicParams ?? [])] : [...request.params];
  const listName = responseType instanceof SavedSearchResponseType ? responseType.savedSearchName : undefined;
  const nothing = Object.assign(new BotQueryResult(), {
    resource,
    searchText: [searchText, listName].filter(Boolean).join(', '),
    recordFilters: request.recordFilters,
    responseType: conditions,
  });
  nothing.setRows(resource, Object.assign(new CollectionOfRows(), { querySuccessful: true }));
  return nothing;
}

/**
 * Whether a filter fits a request. Which records "except" leaves out is only known for its own list, and for parts of
 * it.
 */
const canApply = ({ kind, name, params }: RecordFilter, request: BotQueryRequest): boolean =>
  kind !== 'except' || (name === request.recordName && params.every((param) => request.params.includes(param)));

/** Answers a request that has record filters. Follow-ups such as "and in Ennis" keep them. */
export async function answerFilteredRequest(
  spokenRequest: BotQueryRequest,
  answerPlain: AnswerPlainRequest,
): Promise<BotQueryResult> {
  const lists = BotMultiRowContextHandler.getInstance();
  const [applied, lost] = [true, false].map((isApplied) =>
    spokenRequest.recordFilters.filter((filter) => canApply(filter, spokenRequest) === isApplied),
  );
  const request = Object.assign(spokenRequest.clone(), { recordFilters: applied ?? [] });
  const lostWords = (lost ?? []).map(({ words }) => words);
  if (request.recordFilters.length === 0)
    return Object.assign(await answerPlain(request), { earlierConditions: lostWords });
  const filterWords = request.recordFilters.map(({ words }) => words).toReversed();
  const plan = Object.assign(request.clone(), { recordFilters: [] });
  // An empty set isn't a failure and goes on to the query below. Only undefined leads to the
  // unfiltered answer.
  const keys = await findMatchingKeys(request, answerPlain);
  const key = (await MetadataProvider.getInstance()).findType(request.resource ?? '')?.primaryKey;
  if (!keys || !key) {
    const unfiltered = await answerPlain(plan);
    return Object.assign(unfiltered, { earlierConditions: filterWords });
  }
  // The 0 keeps a single key from being a number.
  plan.params = [...request.params, new BotQueryParam(key, 'in', [...keys, 0].join(','))];
  const found = await answerPlain(plan);
  const rows = found.getRows()?.rows ?? [];
  const searchText = [...filterWords, request.recordName && (found.searchText ?? request.recordName)]
    .filter(Boolean)
    .join(', ');
  // If nothing was found, the search repeats without conditions.
  const isMatch = (row: Row) => row._getResourceName() === request.resource && keys.has(row.getPrimaryKeyValue());
  // The check for length is needed because every() is true for an empty list. A single row outside
  // the keys discards the whole answer.
  if (rows.length === 0 || !rows.every(isMatch)) {
    BotConversationHandler.getInstance().resetConversation();
    const nothing = createNothing(request, searchText, found);
    // Stores the request with its filters, not the plan with the keys they led to.
    lists.setLastSearch(nothing, request);
    return nothing;
  }
  Object.assign(found, { searchText, recordFilters: request.recordFilters, earlierConditions: lostWords });
  // A single customer must not look like the only one there is.
  if (rows.length === 1 && !(found.responseType instanceof DynamicParamsResponseType))
    found.responseType = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
  // Has to follow the changes to the result, so that the context is set from the final answer.
  lists.setContextByResponse(found, request);
  return found;
}
