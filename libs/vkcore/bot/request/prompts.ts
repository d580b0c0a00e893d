import { BotContextManager } from '../context/contextManager.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { DidYouMeanUserAction, PromptUserAction, type SavedSearchCandidate } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { unknownRequest } from './queries.ts';

const { PROMPT, PROMPT_REPEAT, DID_YOU_MEAN } = BotUserActionType;

/** Asks for other words after a search without results. */
export function handleRetryPrompt(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
): BotQueryResult {
  const action = new PromptUserAction(PROMPT_REPEAT);
  action.repeatCount = 1;
  result.userAction = action;
  result.searchText ??= request.utterance;
  result.resource ??= request.resource;
  return handleConversation(new BotConversation(request, result, answer), PROMPT_REPEAT);
}

/**
 * Asks for more details if the object type was only guessed from a name. The question doesn't mention a type, because
 * the user didn't either.
 */
export function promptUserFromMoreInfoOnMlEntity(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): BotQueryResult {
  result.userAction = new PromptUserAction(PROMPT);
  result.child = request.child;
  result.searchText ??= request.recordName;
  request.canGuessBotResource = false;
  return handleConversation(new BotConversation(request, result, answer), PROMPT);
}

/** Handles "another one": asks for the name of another record of the type in context. */
export function handleGetAnother(request: BotQueryRequest, result: BotQueryResult): BotQueryResult {
  const context = BotContextManager.getInstance().getContext()?.response;
  const resource = request.resource ?? (context?.getRows()?.rows.length === 1 ? context.resource : undefined);
  if (!resource) throw unknownRequest();
  if (!request.resource) {
    request.resource = resource;
    request.botResource = { resource, isSingular: true };
  }
  result.resource = resource;
  result.isSingularResource = true;
  result.userAction = new PromptUserAction(PROMPT);
  return handleConversation(new BotConversation(request, result), PROMPT);
}

export function handleMultipleSmartListSuggestions(
  request: BotQueryRequest,
  result: BotQueryResult,
  candidates: readonly SavedSearchCandidate[],
): BotQueryResult {
  const action = new DidYouMeanUserAction(DID_YOU_MEAN);
  action.key = BotUserActionType.SAVED_SEARCH;
  action.valueSet = candidates;
  action.displayList = candidates.map(({ savedSearch }) => savedSearch.name);
  result.userAction = action;
  result.resource = request.resource;
  return handleConversation(new BotConversation(request, result), DID_YOU_MEAN);
}
