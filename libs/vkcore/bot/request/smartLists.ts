/*
 * Answers requests for saved searches: either all of them for a record type, or those limited to
 * the user's own records. handleSmartListFetch needs a resource first and then goes by the number
 * of relevant searches: none throws, one is run, several become a question. Both ways to a
 * question go through offerSavedSearches, which adds how complete the offered list is. The
 * searches come from a shared provider, and the result of a search that was run is kept in the
 * shared multi-row context.
 */
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { isObject } from '../../runtime/isObject.ts';
import { ElasticSavedSearchProvider } from '../../search/service/elasticSavedSearchProvider.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { type DidYouMeanUserAction, PromptUserAction, type SavedSearchCandidate } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { handleMultipleSmartListSuggestions } from './prompts.ts';
import { executeSavedSearchForQueryUuid } from './queries.ts';

const Q_USER_RELEVANT_ITEMS = '_userRelevantItems';
const { PROMPT_OBJECT } = BotUserActionType;

interface RelevantSearch {
  readonly id: string;
  readonly name: string;
  /**
   * False as well if the saved search doesn't say whether it is the default.
   */
  readonly default: boolean;
}

/** Whether a saved search only finds records that are relevant to the user. */
function isRelevant(criterion: unknown): boolean {
  if (!isObject(criterion)) return false;
  const { criteria, attribute, value } = criterion;
  // Groups can be nested to any depth, and one matching condition anywhere inside is enough. A
  // group such as { criteria: [{ attribute: '_userRelevantItems', value: true }] } counts, but the
  // text 'true' as the value doesn't, nor does an empty group.
  return Array.isArray(criteria) ? criteria.some(isRelevant) : attribute === Q_USER_RELEVANT_ITEMS && value === true;
}

export async function getRelevantSavedSearches(resource: string): Promise<RelevantSearch[]> {
  try {
    const searches = await ElasticSavedSearchProvider.getInstance().getSavedSearches(resource);
    return [...searches].flatMap(([id, { name, qParams, isDefault }]) =>
      isRelevant(qParams) ? [{ id, name, default: isDefault === true }] : [],
    );
  } catch (error) {
    VKCoreLogger.getLogger().error('Error processing getRelevantSavedSearches', error);
    // A failed load looks like having no relevant searches, so handleSmartListFetch then throws
    // BOT_SMARTLIST_UNAVAILABLE.
    return [];
  }
}

function offerSavedSearches(
  request: BotQueryRequest,
  result: BotQueryResult,
  candidates: readonly SavedSearchCandidate[],
  properties: Pick<DidYouMeanUserAction, 'hasMore' | 'isAllSavedSearchList'>,
): BotQueryResult {
  const question = handleMultipleSmartListSuggestions(request, result, candidates);
  // The question can come back without a user action, and then there is nothing to put the flags
  // on.
  if (question.userAction) Object.assign(question.userAction, properties);
  return question;
}

/** Offers all of the user's saved searches for an object type. */
export async function showAllSavedSearches(resource: string): Promise<BotQueryResult> {
  // Not caught here, so unlike in getRelevantSavedSearches, a failed load reaches the caller.
  const searches = await ElasticSavedSearchProvider.getInstance().getSavedSearches(resource);
  const candidates = [...searches].map(([id, { name }]) => ({ savedSearch: { id, name } }));
  const request = Object.assign(new BotQueryRequest(), { resource });
  return offerSavedSearches(request, new BotQueryResult(), candidates, { isAllSavedSearchList: true });
}

/**
 * Handles "my smart list": runs the saved search for the user's own records, or offers a choice if there are several.
 */
export async function handleSmartListFetch(request: BotQueryRequest, result: BotQueryResult): Promise<BotQueryResult> {
  const { resource } = request;
  if (!resource) {
    VKCoreLogger.getLogger().info('Prompting for user to provide the resource name for smart list fetch');
    result.userAction = new PromptUserAction(BotUserActionType.PROMPT);
    return handleConversation(new BotConversation(request, result), PROMPT_OBJECT);
  }
  const searches = await getRelevantSavedSearches(resource);
  const [search] = searches;
  if (!search) {
    const { BOT_SMARTLIST_UNAVAILABLE } = VKCoreErrorCode;
    throw new ResourceError(BOT_SMARTLIST_UNAVAILABLE, 'Smart list not available', undefined, resource);
  }
  if (searches.length > 1) {
    const candidates = searches.map(({ id, name }) => ({ savedSearch: { id, name } }));
    // Counts the searches that aren't relevant, too. With five saved searches of which two are
    // relevant, the user is offered two and hasMore is true.
    const all = await ElasticSavedSearchProvider.getInstance().getSavedSearches(resource);
    return offerSavedSearches(request, result, candidates, { hasMore: all.size > searches.length });
  }
  const searchResult = await executeSavedSearchForQueryUuid({ resource, id: search.id, name: search.name }, result);
  BotMultiRowContextHandler.getInstance().setContextByResponse(searchResult, request);
  return searchResult;
}
