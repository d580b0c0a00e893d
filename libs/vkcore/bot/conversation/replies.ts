import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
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
import { constructBotEntities } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { hasWordStart, singularOf } from '../language/phrases.ts';
import { isOnlyPerson } from '../request/guess.ts';
import { executeKeywordSearch, executeSavedSearchForQueryUuid } from '../request/queries.ts';
import { onlyRow, preferWholeWords } from '../request/rows.ts';
import { findAccountsIn, performKeywordSearch } from '../request/search.ts';
import {
  filterAllQuery,
  filterPlularResourceNameFromQuery,
  filterSingularResourceNameFromQuery,
} from '../request/words.ts';
import { readParams } from '../transform/params.ts';
import { isOneOfList, withoutFilterStart } from '../transform/selection.ts';
import { BotConversationHandler } from './conversationHandler.ts';
import { withDigits } from './create/lengths.ts';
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
  const utterance = withoutFilterStart(reply.request.utterance);
  return repeatQuestion(pending, PICK_ONE, failure, (result, repeatCount) => {
    result.userAction = Object.assign(new PickOneUserAction(PICK_ONE), {
      startIndex: 1,
      endIndex: pending.response.getRows()?.rows.length ?? 0,
      invalid: true,
      repeatCount,
      searchText: filterSingularResourceNameFromQuery(utterance, reply.request),
      resourceOriginalString: pending.request.botResource?.resourceOriginalString,
      entityMatch: pending.botResponse?.entityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY],
      botQuery: reply.request.queries,
    });
    result.searchText = utterance;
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
  BotMultiRowContextHandler.getInstance().chosenKey = row.getUniqueKey();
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
  // "Smokehouses" and "smokehouse’s" also match "Galway Smokehouse".
  const variantsOf = (word: string) => [word, withDigits(word), singularOf(word.replace(/['’]s$/i, ''))];
  const matches = (shown?.rows ?? []).filter((row) =>
    words.every((word) => variantsOf(word).some((each) => hasWordStart(textOf(row), each))),
  );
  const rows = [...preferWholeWords(matches, words)];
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
  if (resource !== 'contacts' && (await isOnlyPerson(words))) return undefined;
  // "The one at Mallow Creamery" names only the account.
  const { botResponse } = reply;
  const name = botResponse && filterAllQuery(botResponse, reply.request);
  const shown = response.getRows();
  const listed = findInList(shown, words) ?? (name ? findInList(shown, name) : undefined);
  // Other pages of the list can contain more matches.
  if (listed && !shown?.hasMore) return listed;
  const search = {
    resource,
    words: `${response.searchText ?? ''} ${name || words}`.trim(),
    params: reply.request.params,
  };
  const found = await executeKeywordSearch({ ...search, isRelevantOnly: request.userRelevantSearch }, response.clone());
  if (found?.rows.length) {
    const rows = found.hasMore ? found.rows : [...preferWholeWords(found.rows, (name || words).split(/\s+/))];
    return rows.length < found.rows.length ? Object.assign(found.clone(), { rows, totalResults: rows.length }) : found;
  }
  if (listed) return listed;
  // "The one in Cork" works for a company there.
  const accountKey = (await MetadataProvider.getInstance())
    .findType(resource)
    ?.getReferences()
    .get('accounts')?.sourceKey;
  const local = accountKey && name ? await findAccountsIn(name) : undefined;
  if (!accountKey || !local || !response.searchText) return found;
  const inPlace = new BotQueryParam(accountKey, 'in', local.map((row) => row.getPrimaryKeyValue()).join(','));
  const ofPlace = { resource, words: response.searchText, params: [...reply.request.params, inPlace] };
  return executeKeywordSearch(ofPlace, response.clone());
}

/** Handles the reply to "which one?": a number, or more words. If no record matches, `answerElse` answers the reply. */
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
    pending.request.filterWords = withoutFilterStart(reply.request.utterance);
    return createInvalidPickOneResponse(pending, reply, true);
  }
  // "The one in Bandon" can only be in the list.
  const answer = isOneOfList(reply.request.utterance) ? undefined : await answerElse();
  return answer ?? createInvalidPickOneResponse(pending, reply);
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
  if (request.deviceAction) newRequest.messageSource ??= pending.botResponse;
  const context = newRequest.botResource?.context;
  if (context && context.resource === pending.response.resource) {
    newRequest.botResource = { ...newRequest.botResource, context: { ...context, utterance: recordName ?? utterance } };
    newRequest.utterance = '';
  } else {
    // The reply "on Thursday" contains no type, so its conditions were read for a different type.
    const { canGuessBotResource, resource } = reply.request;
    const isOtherType = (canGuessBotResource || !resource) && resource !== newRequest.resource;
    const entities = isOtherType && reply.botResponse && constructBotEntities(reply.botResponse, true);
    const ownParams = entities
      ? await readParams(entities, Object.assign(newRequest.clone(), { utterance }), await loadEntityMap())
      : params;
    // After "hot leads in Tralee", "and the warm ones?" still means those in Tralee.
    const earlierName = /^(?:and|or|(?:what|how) about)\b/i.test(utterance.trim()) ? request.recordName : undefined;
    const name = recordName ?? (ownParams.length > 0 ? earlierName : utterance);
    Object.assign(newRequest, { utterance, recordName: name, title, params: ownParams });
  }
  // After "call her", "Westport Mills" means somebody who works there.
  if (request.deviceAction && /\b(?:him|her)\b/i.test(request.utterance)) newRequest.canGuessBotResource = false;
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
