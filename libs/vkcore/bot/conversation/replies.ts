import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import { BotContextManager } from '../context/contextManager.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import {
  ConfirmFollowUpTypeUserAction,
  DidYouMeanUserAction,
  PickOneUserAction,
  PromptUserAction,
  type SavedSearchCandidate,
} from '../contract/userActions.ts';
import { BotEntity, BotLimits, BotUserActionType } from '../contract/vocabulary.ts';
import { hasWordStart } from '../language/phrases.ts';
import { executeKeywordSearch, executeSavedSearchForQueryUuid } from '../request/queries.ts';
import { onlyRow } from '../request/rows.ts';
import { performKeywordSearch } from '../request/search.ts';
import { filterPlularResourceNameFromQuery, filterSingularResourceNameFromQuery } from '../request/words.ts';
import { BotConversationHandler } from './conversationHandler.ts';
import { findSuggestedRow } from './suggestions.ts';

const { PICK_ONE, CONFIRM_FOLLOWUP_TYPE } = BotUserActionType;
const { BOT_CONVERSATION_REPEAT_COUNT, SAVED_SEARCH_HIGH_THRESHOLD } = BotLimits;
const { BOT_UNKOWN_ROW_SELECTION, BOT_UNKOWN_DID_YOU_MEAN_SELECTION, BOT_INVALID_FOLLOWUP_TYPE } = VKCoreErrorCode;

/** Answers a request as if it were new. */
export type AnswerRequest = (
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
) => Promise<BotQueryResult>;

const conversation = () => BotConversationHandler.getInstance();
const logInfo = (text: string) => VKCoreLogger.getLogger().info(text);

/** Repeats a question, up to a maximum number of times. */
function repeatQuestion(
  pending: BotConversation,
  type: string,
  failure: { readonly code: typeof BOT_UNKOWN_ROW_SELECTION | string; readonly message: string },
  change: (result: BotQueryResult, count: number) => void,
): BotQueryResult {
  if (pending.repeatCount >= BOT_CONVERSATION_REPEAT_COUNT) {
    logInfo(`Invalid repeat count for ${type} has hit the maximum of ${BOT_CONVERSATION_REPEAT_COUNT}`);
    conversation().resetConversation();
    const code = Object.values(VKCoreErrorCode).find((known) => known === failure.code);
    throw new VKCoreError(code ?? BOT_UNKOWN_ROW_SELECTION, failure.message);
  }
  pending.increaseRepeatCount();
  const result = pending.response.clone();
  change(result, pending.repeatCount);
  result.deviceAction = undefined;
  logInfo(
    `User has entered an invalid selection for ${type}. Re-asking the question to the user. ` +
      `Repeat count has been increased to ${pending.repeatCount}`,
  );
  return result;
}

export function createInvalidPickOneResponse(
  pending: BotConversation,
  reply: BotConversation,
  isFilter = false,
): BotQueryResult {
  const failure = { code: BOT_UNKOWN_ROW_SELECTION, message: 'Unable to select a row' };
  return repeatQuestion(pending, PICK_ONE, failure, (result, repeatCount) => {
    result.userAction = Object.assign(new PickOneUserAction(PICK_ONE), {
      startIndex: 1,
      endIndex: pending.response.getRows()?.rows.length ?? 0,
      invalid: true,
      repeatCount,
      searchText: filterSingularResourceNameFromQuery(reply.request.utterance, reply.request),
      resourceOriginalString: pending.request.botResource?.resourceOriginalString,
      entityMatch: pending.botResponse?.entityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY],
      botQuery: reply.request.queries,
    });
    result.searchText = reply.request.utterance;
    result.isFilter = isFilter;
  });
}

export const createInvalidDidYouMeanResponse = (pending: BotConversation): BotQueryResult =>
  repeatQuestion(
    pending,
    BotUserActionType.DID_YOU_MEAN,
    { code: BOT_UNKOWN_DID_YOU_MEAN_SELECTION, message: 'Unable to process "did you mean" selection' },
    (result) => {
      result.userAction = conversation().userAction;
    },
  );

export const createInvalidFollowUpTypeResponse = (pending: BotConversation, reply: BotConversation): BotQueryResult =>
  repeatQuestion(
    pending,
    CONFIRM_FOLLOWUP_TYPE,
    { code: BOT_INVALID_FOLLOWUP_TYPE, message: 'Unable to Select Follow Up Object type' },
    (result, repeatCount) => {
      const row = pending.response.getRows()?.rows[0];
      const action = new ConfirmFollowUpTypeUserAction(CONFIRM_FOLLOWUP_TYPE);
      result.userAction = Object.assign(action, { invalid: true, repeatCount, row });
      result.searchText = reply.request.utterance;
    },
  );

/** Selects a record by its number in the shown list, starting at 1. */
export function selectRowUsingIndex(pending: BotConversation, reply: BotConversation): BotQueryResult {
  const row = pending.response.getRows()?.rows[reply.request.index - 1];
  if (!row) return createInvalidPickOneResponse(pending, reply);
  return selectRecord(pending, row);
}

function selectRecord({ response }: BotConversation, row: Row): BotQueryResult {
  const result = response.clone();
  result.userAction = undefined;
  result.paginationKey = undefined;
  result.setAllRows(new Map([[result.resource ?? row._getResourceName(), onlyRow(row)]]));
  conversation().resetConversation();
  return result;
}

/** Selects a suggested record by the number in the reply. Undefined if there is none. */
export function selectSuggestionRowUsingIndex(
  pending: BotConversation,
  reply: BotConversation,
): BotQueryResult | undefined {
  const row = findSuggestedRow(pending, reply);
  if (!row) return undefined;
  const result = selectRecord(pending, row);
  result.resource = row._getResourceName();
  result.setAllRows(new Map([[result.resource, onlyRow(row)]]));
  result.suggestionRows.clear();
  return result;
}

/** Returns the shown records that contain all words. Undefined if there are none. */
export function findInList(shown: CollectionOfRows | undefined, text: string): CollectionOfRows | undefined {
  const words = text.split(/\s+/).filter(Boolean);
  const textOf = (row: Row) => Object.values(row.currentValues).join(' ');
  const rows = (shown?.rows ?? []).filter((row) => words.every((word) => hasWordStart(textOf(row), word)));
  const isFound = words.length > 0 && rows.length > 0;
  return isFound ? Object.assign(new CollectionOfRows(), { rows, querySuccessful: true }) : undefined;
}

/** Searches the offered records for the words in the reply, then all records of that type. */
async function filterRows(pending: BotConversation, reply: BotConversation): Promise<CollectionOfRows | undefined> {
  const { request, response } = pending;
  const { resource } = response;
  const words = filterPlularResourceNameFromQuery(
    filterSingularResourceNameFromQuery(reply.request.utterance, reply.request),
    reply.request,
  );
  if (!resource || !words) return undefined;
  const listed = findInList(response.getRows(), words);
  if (listed) return listed;
  // The shown list can be one page of many.
  const search = { resource, words: `${response.searchText ?? ''} ${words}`.trim(), params: reply.request.params };
  return executeKeywordSearch({ ...search, isRelevantOnly: request.userRelevantSearch }, response.clone());
}

/** Handles the reply to "which one?": a number, or more words. `answerElse` answers words that mean something else. */
export async function selectRow(
  pending: BotConversation,
  reply: BotConversation,
  answerElse: () => Promise<BotQueryResult | undefined>,
): Promise<BotQueryResult> {
  if (reply.request.index >= 0) return selectRowUsingIndex(pending, reply);
  if (reply.request.userSelection?.yes_no) {
    const [only, other] = pending.response.getRows()?.rows ?? [];
    return only && !other ? selectRecord(pending, only) : createInvalidPickOneResponse(pending, reply);
  }
  const found = await filterRows(pending, reply);
  const [row] = found?.rows ?? [];
  if (row && found?.rows.length === 1) return selectRecord(pending, row);
  if (found && found.rows.length > 1) {
    pending.response.setRows(pending.response.resource ?? '', found);
    return createInvalidPickOneResponse(pending, reply, true);
  }
  return (await answerElse()) ?? createInvalidPickOneResponse(pending, reply);
}

async function processSavedSearch(
  pending: BotConversation,
  chosenSearch: SavedSearchCandidate,
): Promise<BotQueryResult> {
  const { id, name } = chosenSearch.savedSearch;
  const { request, response } = pending;
  const resource = response.resource ?? request.resource ?? '';
  conversation().resetConversation();
  logInfo(`Displaying results for saved search "${name}"`);
  return executeSavedSearchForQueryUuid({ resource, id, name, params: request.params }, new BotQueryResult());
}

/** Handles the reply to a choice of saved searches: a number, a name, or "yes" if there is only one. */
export async function selectSavedSearch(pending: BotConversation, reply: BotConversation): Promise<BotQueryResult> {
  const action = pending.response.userAction;
  const candidates = action instanceof DidYouMeanUserAction ? (action.valueSet ?? []) : [];
  const { userSelection, utterance, index } = reply.request;
  const byNumber = candidates[index - 1];
  if (byNumber) return processSavedSearch(pending, byNumber);
  const [only] = candidates;
  if (userSelection?.yes_no === 'NO') {
    conversation().resetConversation();
    const message = 'User did not want to select any of the saved search suggestions';
    throw new VKCoreError(BOT_UNKOWN_DID_YOU_MEAN_SELECTION, message);
  }
  if (userSelection?.yes_no === 'YES' && only && candidates.length === 1) return processSavedSearch(pending, only);
  const names = candidates.map(({ savedSearch }) => savedSearch.name);
  const [score = 0, best] = findBestMatch(utterance, names)[0] ?? [];
  const byName = candidates.find(({ savedSearch }) => savedSearch.name.toLowerCase() === best);
  return byName && score >= SAVED_SEARCH_HIGH_THRESHOLD
    ? processSavedSearch(pending, byName)
    : createInvalidDidYouMeanResponse(pending);
}

/** Continues the pending request with more details from the user. */
export async function handlePromptResponse(
  pending: BotConversation,
  reply: BotConversation,
  answerRequest: AnswerRequest,
): Promise<BotQueryResult> {
  const { request } = pending;
  const { utterance, recordName, title, params } = reply.request;
  const newRequest = request.clone();
  const context = newRequest.botResource?.context;
  if (context && context.resource === pending.response.resource) {
    newRequest.botResource = { ...newRequest.botResource, context: { ...context, utterance: recordName ?? utterance } };
    newRequest.utterance = '';
  } else Object.assign(newRequest, { utterance, recordName: recordName ?? utterance, title, params });
  conversation().resetConversation();
  logInfo(`Processing user query for "${utterance}"`);
  const result = new BotQueryResult();
  result.resource = newRequest.resource;
  return answerRequest(reply.botResponse ?? emptyAnswer(utterance), newRequest, result);
}

const emptyAnswer = (query: string): IBotResponse => ({ query, entityMatches: {}, fullEntityMatches: {} });

/** Retries a search that found nothing with the user's new words. After too many attempts, returns an empty list. */
export async function handlePromptResponseForRepeatConversation(
  pending: BotConversation,
  reply: BotConversation,
  answerRequest: AnswerRequest,
): Promise<BotQueryResult> {
  const handler = conversation();
  const count = handler.conversationRepeatCount + 1;
  const result = await handlePromptResponse(pending, reply, answerRequest);
  if (!(result.userAction instanceof PromptUserAction)) return result;
  if (count >= BOT_CONVERSATION_REPEAT_COUNT) {
    logInfo('Context query resulted in zero rec.');
    const resource = pending.request.resource ?? result.resource ?? '';
    if (!result.getRows()) result.setRows(resource, new CollectionOfRows());
    result.resource = resource;
    result.userAction = undefined;
    handler.resetConversation();
    return result;
  }
  result.userAction.repeatCount = count + 1;
  handler.conversationRepeatCount = count;
  return result;
}

/** Repeats a search of the user's own records among all records. */
export async function searchAllResults(
  request: BotQueryRequest,
  answer: IBotResponse,
): Promise<BotQueryResult | undefined> {
  const newRequest = request.clone();
  newRequest.userSelection = { searchAllResults: true };
  const result = new BotQueryResult();
  result.resource = newRequest.resource;
  return performKeywordSearch({ request: newRequest, answer, result }, false);
}

/** Makes the chosen record the context of the conversation. */
export function setContextFrom(result: BotQueryResult, request: BotQueryRequest): void {
  BotContextManager.getInstance().setContextByResponse(result, request);
}

export const createAccessError = (resource: string | undefined) =>
  new ResourceError(VKCoreErrorCode.BOT_ACCESS_ERROR, 'Access denied', undefined, resource);
