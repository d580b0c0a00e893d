import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { DynamicParamsResponseType, SavedSearchResponseType } from '../contract/responseTypes.ts';
import { BotEntity, BotResponseTypes } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { constructBotEntities, matchesOf, withoutWords } from '../language/entities.ts';
import { addActivityParams, getImpliedParams } from '../language/params.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { fetchAllPages } from './pages.ts';
import { search } from './queries.ts';

/**
 * Whether the user wants to filter the shown list by records of another type, as in "only the ones with open deals" after
 * accounts. A list of all open deals would be the wrong answer.
 */
export function filtersByOtherType({ query }: IBotResponse, { resource, method }: BotQueryRequest): boolean {
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  const isOtherType = method === 'GET' && resource !== undefined && listedType !== undefined && resource !== listedType;
  return (
    isOtherType &&
    // "Which were with new customers"
    /^(?:(?:and|but|no) )?(?:only|just) (?:the ones|those|them)\b|\b(?:of|among) (?:them|these|those)\b|^(?:and )?which (?:ones )?(?:are|is|were|was|have|has) (?:\p{L}+ )?(?:with|for|at|about|from)\b|^(?:and )?which (?:ones |\p{L}+ )?(?:have|has)\b|^(?:and )?who has the most\b/iu.test(
      query.trim(),
    )
  );
}

/** Maximum number of records by which a list of their customers is filtered. */
const MAX_OWNED_RECORDS = 500;

/** Returns the keys of the listed customers who own most of the records. `owners` contains the owner of each record. */
async function findMost(list: BotQueryResult, owners: readonly unknown[]): Promise<readonly unknown[]> {
  const shown = list.getRows();
  const rows = (shown?.hasMore ? await fetchAllPages(list) : shown)?.rows ?? [];
  const counts = rows.map((row) => {
    const key = row.getPrimaryKeyValue();
    return { key, count: owners.filter((owner) => owner === key).length };
  });
  const most = Math.max(...counts.map(({ count }) => count));
  return most > 0 ? counts.filter(({ count }) => count === most).map(({ key }) => key) : [];
}

/** Keeps only the customers of the shown list who have such records, as in "which of them have open deals". */
export async function filterByRecords(
  { query }: IBotResponse,
  { resource = '', params }: BotQueryRequest,
): Promise<{ readonly result: BotQueryResult; readonly request: BotQueryRequest } | undefined> {
  const lists = BotMultiRowContextHandler.getInstance();
  const { request: earlier, response } = (lists.isSearchLatest ? lists.lastSearch : lists.getContext()) ?? {};
  const [, words] = /\b(?:have|has|with)(?: got| had)? (?:any |an? )?(\p{L}.*?)(?: with)?[\s?.!]*$/iu.exec(query) ?? [];
  const metadata = await MetadataProvider.getInstance();
  const listedType = response?.resource ?? '';
  const owner = metadata.findType(resource)?.getReferences().get(listedType)?.sourceKey;
  const key = metadata.findType(listedType)?.primaryKey;
  const isOther = /\b(?:no|not|never|without|fewest|least)\b|n['’]?t\b/i.test(query);
  const isMost = /\bthe most\b/i.test(query);
  if (!earlier || !owner || !key || !words || isOther || !(lists.isLatest || lists.isSearchLatest)) return undefined;
  const conditions = [...params, ...(await getImpliedParams(resource, params, 'list'))];
  const found = await search({ resource, params: addActivityParams(resource, conditions), limit: MAX_OWNED_RECORDS });
  const { lastFilter } = lists;
  const keys = found.rows.map((row) => row.get(owner)).filter(Boolean);
  // "Which of those have open tasks" can follow "which customers have open deals".
  const owners = new Set(lastFilter ? keys.filter((each) => lastFilter.keys.has(each)) : keys);
  if (found.hasMore) return undefined;
  const request = earlier.clone();
  const param = new BotQueryParam(key, 'in', [...owners, 0].join(','));
  request.params = [...earlier.params, param];
  const question = { query: '', entityMatches: {}, fullEntityMatches: {} };
  const all = await processBotQueryRequest(question, request, new BotQueryResult());
  const first = isMost ? await findMost(all, keys) : [];
  if (first.length > 0) request.params = [...earlier.params, new BotQueryParam(key, 'in', [...first, 0].join(','))];
  const result = first.length > 0 ? await processBotQueryRequest(question, request, new BotQueryResult()) : all;
  // If no customer has any, the search repeats without conditions.
  const rows = result.getRows()?.rows ?? [];
  if (rows.length === 0 || !rows.every((row) => owners.has(row.getPrimaryKeyValue()))) {
    BotConversationHandler.getInstance().resetConversation();
    const conditions = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
    const { responseType: listed } = response ?? {};
    if (listed instanceof DynamicParamsResponseType) conditions.dynamicParams = listed.dynamicParams ?? [];
    const listName = listed instanceof SavedSearchResponseType ? listed.savedSearchName : undefined;
    const nothing = Object.assign(new BotQueryResult(), {
      resource: listedType,
      searchText: [listName, words].filter(Boolean).join(', '),
      isFilter: true,
      responseType: conditions,
    });
    nothing.setRows(listedType, Object.assign(new CollectionOfRows(), { querySuccessful: true }));
    return { result: nothing, request: earlier };
  }
  const allWords = [words, lastFilter?.words].filter(Boolean).join(', ');
  Object.assign(result, { searchText: allWords, isFilter: true });
  // A single customer must not look like the only one there is.
  if (rows.length === 1 && !(result.responseType instanceof DynamicParamsResponseType))
    result.responseType = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
  // "And in Ennis" then means all customers there.
  lists.setContextByResponse(result, earlier);
  lists.lastFilter = { words: allWords, keys: owners, param };
  return { result, request: earlier };
}

/**
 * Splits a question such as "which customers have open deals" into the list of customers, and the condition by which it's
 * filtered. Undefined if the second type doesn't belong to the first, as in "visits with customers".
 */
export async function splitByRecords(
  answer: IBotResponse,
): Promise<{ readonly list: IBotResponse; readonly condition: IBotResponse } | undefined> {
  const [owner, owned, other] = [
    ...matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY),
  ].sort((one, next) => one.beginOffset - next.beginOffset);
  if (!owner || !owned || other || owner.value === owned.value) return undefined;
  const [, words] =
    /\b((?:have|has|with)\b[^,.?!]*)$/i.exec(answer.query.slice(owner.endOffset, owned.beginOffset)) ?? [];
  const type = (await MetadataProvider.getInstance()).findType(String(owned.value));
  if (!words || !type?.getReferences().has(String(owner.value))) return undefined;
  const start = owned.beginOffset - words.length;
  return {
    list: withoutWords(answer, start, answer.query.length),
    condition: withoutWords(answer, 0, start),
  };
}
