import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { BotMultiRowContextHandler, countNumberedRecords, getNumberedAnswer } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { DynamicParamsResponseType } from '../contract/responseTypes.ts';
import { BotRestRequestType } from '../contract/vocabulary.ts';
import { isOnlyPerson } from '../request/guess.ts';
import { fetchPage } from '../request/pages.ts';
import { isExitMultiRowContext } from '../request/related.ts';
import { preferWholeWords } from '../request/rows.ts';
import { filterAllQuery } from '../request/words.ts';
import { handlePickOneRowAction } from './conversationHandler.ts';
import { findInList, selectRowUsingIndex } from './replies.ts';

/** Whether a request can filter the shown list: it asks for nothing else, and names no other object type. */
function canFilter(
  { method, intentType, child, requestedFields, params, ...request }: BotQueryRequest,
  listed: string,
) {
  const { deviceAction, isFollowUp, predefinedQuery, resource, canGuessBotResource } = request;
  const otherTopic = child ?? deviceAction ?? predefinedQuery ?? requestedFields[0] ?? params[0];
  const isPlain = method === 'GET' && ['GET_SALES_RECORDS', undefined].includes(intentType) && !isFollowUp;
  return isPlain && otherTopic === undefined && (!resource || canGuessBotResource || resource === listed);
}

/** Selects a record by its number. If there is only one, "2" can't refer to it. */
function answerNumber(answer: IBotResponse, request: BotQueryRequest): BotQueryResult | undefined {
  const numbered = getNumberedAnswer(request.index);
  if (!numbered?.response.resource || (countNumberedRecords() === 1 && request.index > 1)) return undefined;
  const turn = new BotConversation(numbered.request, numbered.response.clone(), answer);
  // The way in which the list was found doesn't apply to one of its records.
  turn.response.responseType = undefined;
  handlePickOneRowAction(turn);
  return selectRowUsingIndex(turn, new BotConversation(request, numbered.response, answer));
}

/** Searches all pages of a list for words. Undefined if the list can't be searched. */
async function searchAllPages({ paginationKey }: BotQueryResult, words: string, result: BotQueryResult) {
  const listRequest = paginationKey ? BotRestRequest.fromJSON(paginationKey) : undefined;
  if (!words || !listRequest || listRequest.type === BotRestRequestType.RELATED) return undefined;
  listRequest.searchText = `${listRequest.searchText ?? ''} ${words}`.trim();
  return fetchPage(listRequest, 0, false, result);
}

/** Finds the listed records that contain all words, on all pages of the list. */
export async function findListed(list: BotQueryResult, words: string): Promise<CollectionOfRows | undefined> {
  const rows = list.getRows();
  const found = rows?.hasMore ? await searchAllPages(list, words, new BotQueryResult()) : undefined;
  if (!found) return findInList(rows, words);
  const preferred = found.hasMore ? found.rows : [...preferWholeWords(found.rows, words.split(/\s+/))];
  return preferred.length < found.rows.length
    ? Object.assign(found.clone(), { rows: preferred, totalResults: preferred.length })
    : found;
}

/**
 * Lets the user choose from the last list by number, or filter it with words such as "only Kerrigan", even though the
 * list didn't ask a question. Undefined if the request has nothing to do with the list.
 */
export async function answerFromList(
  answer: IBotResponse,
  request: BotQueryRequest,
): Promise<BotQueryResult | undefined> {
  if (request.index > 0) return answerNumber(answer, request);
  const lists = BotMultiRowContextHandler.getInstance();
  const list = lists.getContext();
  const rows = list?.response.getRows();
  const resource = list?.response.resource;
  if (!list || !resource || (rows?.rows.length ?? 0) < 2) return undefined;
  if (!lists.isLatest || !canFilter(request, resource) || (await isExitMultiRowContext(answer, request)))
    return undefined;
  const words = filterAllQuery(answer, request);
  if (resource !== 'contacts' && (await isOnlyPerson(answer.query))) return undefined;
  const pages = new BotQueryResult();
  const foundInPages = rows?.hasMore ? await searchAllPages(list.response, words, pages) : undefined;
  const found = foundInPages ?? findInList(rows, words);
  if (!found?.rows.length || (!foundInPages && found.rows.length === rows?.rows.length)) return undefined;
  const result = list.response.clone();
  const { paginationKey } = pages;
  const { responseType } = list.response;
  Object.assign(result, {
    searchText: [words, list.response.searchText].filter(Boolean).join(', '),
    filterWords: words,
    isFilter: true,
    paginationKey,
    // The list's conditions still apply.
    responseType: responseType instanceof DynamicParamsResponseType ? responseType : undefined,
  });
  result.setRows(resource, found);
  if (found.rows.length > 1) lists.setContextByResponse(result, list.request, list.entityMatches);
  // After "is there one for Kerrigan", "and next week?" also means Kerrigan's.
  const { recordName: earlierName } = list.request;
  const recordName = earlierName ? `${earlierName} ${words}` : words;
  const filterWords = /\p{Lu}/u.test(words) ? undefined : words;
  lists.setLastSearch(result, Object.assign(list.request.clone(), { recordName, filterWords, utterance: '' }));
  return result;
}
