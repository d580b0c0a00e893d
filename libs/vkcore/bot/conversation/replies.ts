/*
 * Turns replies to a pending question into results. A reply that doesn't fit goes through one
 * shared step, which counts the attempt, copies the pending response and lets the kind of question
 * fill in its own user action, until a limit ends the conversation with an error. A reply that
 * picks a saved search closes the question, runs the search and stores the list as context for
 * later replies. The conversation handler is shared state, so the question is reset before an
 * error is thrown or a search starts.
 */
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import {
  ConfirmFollowUpTypeUserAction,
  DidYouMeanUserAction,
  PickOneUserAction,
  type SavedSearchCandidate,
} from '../contract/userActions.ts';
import { BotEntity, BotLimits, BotUserActionType } from '../contract/vocabulary.ts';
import { executeSavedSearchForQueryUuid } from '../request/queries.ts';
import { performKeywordSearch } from '../request/search.ts';
import { itemAt } from '../transform/selection.ts';
import { BotConversationHandler } from './conversationHandler.ts';

const { PICK_ONE, CONFIRM_FOLLOWUP_TYPE } = BotUserActionType;
const { BOT_CONVERSATION_REPEAT_COUNT } = BotLimits;
const { BOT_UNKOWN_ROW_SELECTION, BOT_UNKOWN_DID_YOU_MEAN_SELECTION, BOT_INVALID_FOLLOWUP_TYPE } = VKCoreErrorCode;

const conversation = () => BotConversationHandler.getInstance();
const logInfo = (text: string) => VKCoreLogger.getLogger().info(text);

/** Repeats a question, up to a maximum number of times. */
function repeatQuestion(
  pending: BotConversation,
  type: string,
  failure: { readonly code: typeof BOT_UNKOWN_ROW_SELECTION | string; readonly message: string },
  change: (result: BotQueryResult, count: number) => void,
): BotQueryResult {
  // The check comes before the increase. With a limit of 3, counts 0, 1 and 2 still repeat the
  // question, and a reply at count 3 throws.
  if (pending.repeatCount >= BOT_CONVERSATION_REPEAT_COUNT) {
    logInfo(`Invalid repeat count for ${type} has hit the maximum of ${BOT_CONVERSATION_REPEAT_COUNT}`);
    conversation().resetConversation();
    // `failure.code` may be any string, so it is looked up among the known codes. An unknown one
    // becomes BOT_UNKOWN_ROW_SELECTION.
    const code = Object.values(VKCoreErrorCode).find((known) => known === failure.code);
    throw new VKCoreError(code ?? BOT_UNKOWN_ROW_SELECTION, failure.message);
  }
  // Must precede `change`, which passes the new count on: the first repeat after a count of 0
  // reports 1.
  pending.increaseRepeatCount();
  // The new user action is set on a clone, so the pending response keeps its own.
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
  // `endIndex` is the number of rows shown, so five rows give the range 1 to 5, and no rows give
  // the empty range 1 to 0. The entity match and the object's original wording come from the
  // question, the search text and queries from the reply.
  const failure = { code: BOT_UNKOWN_ROW_SELECTION, message: 'Unable to select a row' };
  return repeatQuestion(pending, PICK_ONE, failure, (result, repeatCount) => {
    result.userAction = Object.assign(new PickOneUserAction(PICK_ONE), {
      startIndex: 1,
      endIndex: pending.response.getRows()?.rows.length ?? 0,
      invalid: true,
      repeatCount,
      searchText: reply.request.utterance,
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
      // Runs after the limit check, so the handler's action is read before any reset.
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

async function processSavedSearch(
  pending: BotConversation,
  chosenSearch: SavedSearchCandidate,
): Promise<BotQueryResult> {
  const { id, name } = chosenSearch.savedSearch;
  // Taken before the reset, because the search and the new list context still need them.
  const { request, response } = pending;
  const resource = response.resource ?? request.resource ?? '';
  conversation().resetConversation();
  logInfo(`Displaying results for saved search "${name}"`);
  const result = await executeSavedSearchForQueryUuid(
    { resource, id, name, params: request.params },
    new BotQueryResult(),
  );
  // The score comes after the spread, so 1 replaces the candidate's own score. The clone keeps the
  // pending request unchanged.
  const listRequest = Object.assign(request.clone(), { resource, savedSearch: { ...chosenSearch, score: 1 } });
  BotMultiRowContextHandler.getInstance().setContextByResponse(result, listRequest);
  return result;
}

/**
 * Handles the reply to a choice of saved searches: a number, a name, or "yes" if there is only one. Undefined for other
 * replies.
 */
export async function selectSavedSearch(
  pending: BotConversation,
  reply: BotConversation,
): Promise<BotQueryResult | undefined> {
  // Without a "did you mean" action the list is empty: no number, name or "yes" can match, but
  // "no" still ends the conversation.
  const action = pending.response.userAction;
  const candidates = action instanceof DidYouMeanUserAction ? (action.valueSet ?? []) : [];
  const { userSelection, utterance, index } = reply.request;
  // A number that fits wins over "yes", "no" and names.
  const byNumber = itemAt(candidates, index);
  if (byNumber) return processSavedSearch(pending, byNumber);
  const [only] = candidates;
  if (userSelection?.yes_no === 'NO') {
    conversation().resetConversation();
    const message = 'User did not want to select any of the saved search suggestions';
    throw new VKCoreError(BOT_UNKOWN_DID_YOU_MEAN_SELECTION, message);
  }
  // With two or more candidates, "yes" doesn't say which one, so it falls through and the question
  // is repeated.
  if (userSelection?.yes_no === 'YES' && only && candidates.length === 1) return processSavedSearch(pending, only);
  // The whole reply must equal the name, ignoring case. If two searches share a name, the first
  // one wins.
  const byName = candidates.find(
    ({ savedSearch }) => savedSearch.name.toLowerCase() === utterance.trim().toLowerCase(),
  );
  if (byName) return processSavedSearch(pending, byName);
  // A position that fits no candidate, such as 7 out of 3, repeats the question. Undefined leaves
  // the reply for the caller to handle.
  return index >= 0 || userSelection?.yes_no ? createInvalidDidYouMeanResponse(pending) : undefined;
}

/** Repeats a search of the user's own records among all records. */
export async function searchAllResults(
  request: BotQueryRequest,
  answer: IBotResponse,
): Promise<BotQueryResult | undefined> {
  const newRequest = request.clone();
  // Replaces the whole selection, so an earlier "yes" or "no" isn't carried into the new search.
  // The caller's request keeps its own.
  newRequest.userSelection = { searchAllResults: true };
  const result = new BotQueryResult();
  result.resource = newRequest.resource;
  return performKeywordSearch({ request: newRequest, answer, result }, false);
}

export const createAccessError = (resource: string | undefined) =>
  new ResourceError(VKCoreErrorCode.BOT_ACCESS_ERROR, 'Access denied', undefined, resource);
