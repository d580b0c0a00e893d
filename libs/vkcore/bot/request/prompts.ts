/*
 * Turns a request that can't be answered yet into a question to the user. The functions put a user
 * action on the result that the caller passed in, build a `BotConversation` turn from request and
 * result, and let `handleConversation` produce the reply for that kind of action. The result is
 * changed in place, and the action is set on it before the turn is created. Asking for a record
 * also reads suggestions first, so that path is asynchronous.
 */
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions } from '../context/mentions.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { DidYouMeanUserAction, PromptUserAction, type SavedSearchCandidate } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { attachSuggestionRows } from '../conversation/suggestions.ts';
import { getImpliedParams } from '../language/params.ts';
import { search, unknownRequest } from './queries.ts';

const { PROMPT, PROMPT_OBJECT, PROMPT_REPEAT, DID_YOU_MEAN } = BotUserActionType;

type Role = BotConversation['role'];

/** Asks for another name after a search without results. */
export function handleRetryPrompt(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
  role: Role = 'subject',
): BotQueryResult {
  const action = new PromptUserAction(PROMPT_REPEAT);
  action.repeatCount = 1;
  result.userAction = action;
  // Keeps a text that an earlier search has set, such as the trimmed words from
  // `executeKeywordSearch`. Only null or undefined is replaced.
  result.searchText ??= request.utterance;
  result.resource ??= request.resource;
  const turn = new BotConversation(request, result, answer);
  return handleConversation(Object.assign(turn, { contextRequest: request, role }), PROMPT_REPEAT);
}

/** Returns the next appointments if the question is for one. */
async function findUpcoming(resource: string | undefined): Promise<readonly Row[]> {
  if (resource !== 'appointments') return [];
  // A failed read rejects here, and `askForRecord` then rejects too instead of asking without
  // suggestions.
  return (await search({ resource, params: await getImpliedParams(resource, []) })).rows;
}

/** Asks which record the request is about. Suggests the likely ones, and those that the user has opened recently. */
export async function askForRecord(
  request: BotQueryRequest,
  result: BotQueryResult,
  answer: IBotResponse | undefined,
  resource: string | undefined,
  role: Role = 'subject',
  likely: readonly Row[] = [],
): Promise<BotQueryResult> {
  const action = new PromptUserAction(PROMPT);
  if (request.requestedFields.length > 0) action.requestedField = request.requestedFields.map(({ id }) => id);
  action.getInContext = true;
  // Overwrites the resource even with undefined, unlike `handleRetryPrompt`, which keeps an
  // existing one.
  Object.assign(result, { userAction: action, resource, intent: request.method });
  const turn = new BotConversation(request, result, answer);
  const named = Mentions.getInstance().unknown.filter((row) => row._getResourceName() === resource);
  const suggested = [...named, ...likely, ...(await findUpcoming(resource))];
  // Removes duplicates by key. A repeated key keeps its first position but takes the last row:
  // named [A] and likely [B, A2], where A2 has the key of A, give [A2, B].
  const rows = new Map(suggested.map((row) => [row.getUniqueKey(), row]));
  await attachSuggestionRows(turn, resource, [...rows.values()]);
  return handleConversation(Object.assign(turn, { contextRequest: request, role }), PROMPT);
}

/** Asks for the type of a record: a new one, or one with a name that records of several types have. */
export function promptUserFromMoreInfoOnMlEntity(
  answer: IBotResponse | undefined,
  request: BotQueryRequest,
  result: BotQueryResult,
  types: PromptUserAction['types'] = [],
  role: Role = 'subject',
): BotQueryResult {
  const action = new PromptUserAction(PROMPT);
  if (types.length > 0) action.types = types;
  // Leaves `result.resource` alone, because the type is what the question is about.
  Object.assign(result, { userAction: action, intent: request.method });
  const turn = new BotConversation(request, result, answer);
  return handleConversation(Object.assign(turn, { contextRequest: request, role }), PROMPT_OBJECT);
}

/** Handles "another one": asks for the name of another record of the type in context. */
export function handleGetAnother(request: BotQueryRequest, result: BotQueryResult): Promise<BotQueryResult> {
  const context = BotContextManager.getInstance().getContext()?.response;
  // The context counts only if it holds exactly one record. After a list of five, the request must
  // name the type itself.
  const resource = request.resource ?? (context?.getRows()?.rows.length === 1 ? context.resource : undefined);
  // Thrown synchronously rather than as a rejected promise, because this function isn't async.
  if (!resource) throw unknownRequest();
  result.isSingularResource = true;
  // Changes a clone, so the caller's request keeps its resource and method. `askForRecord` copies
  // the `GET` to the result as its intent.
  const next = Object.assign(request.clone(), { resource, botResource: { resource, isSingular: true }, method: 'GET' });
  return askForRecord(next, result, undefined, resource);
}

/**
 * Asks which of several saved searches is meant.
 */
export function handleMultipleSmartListSuggestions(
  request: BotQueryRequest,
  result: BotQueryResult,
  candidates: readonly SavedSearchCandidate[],
): BotQueryResult {
  const action = new DidYouMeanUserAction(DID_YOU_MEAN);
  action.key = BotUserActionType.SAVED_SEARCH;
  action.valueSet = candidates;
  // Has the same order as `valueSet`, so a position in the names also identifies the candidate.
  action.displayList = candidates.map(({ savedSearch }) => savedSearch.name);
  result.userAction = action;
  result.resource = request.resource;
  return handleConversation(new BotConversation(request, result), DID_YOU_MEAN);
}
