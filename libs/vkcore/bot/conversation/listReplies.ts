import { BotMultiRowContextHandler, countNumberedRecords, getNumberedAnswer } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { BotRestRequestType } from '../contract/vocabulary.ts';
import { fetchPage } from '../request/pages.ts';
import { isExitMultiRowContext } from '../request/related.ts';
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
  const pages = new BotQueryResult();
  const foundInPages = rows?.hasMore ? await searchAllPages(list.response, words, pages) : undefined;
  const found = foundInPages ?? findInList(rows, words);
  if (!found?.rows.length || (!foundInPages && found.rows.length === rows?.rows.length)) return undefined;
  const result = list.response.clone();
  const { paginationKey } = pages;
  Object.assign(result, { searchText: words, isFilter: true, paginationKey, responseType: undefined });
  result.setRows(resource, found);
  if (found.rows.length > 1) lists.setContextByResponse(result, list.request, list.entityMatches);
  return result;
}
