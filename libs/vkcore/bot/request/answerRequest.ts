import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotDeviceAction } from '../contract/botDeviceAction.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PredefinedQueryResponseType } from '../contract/responseTypes.ts';
import { BotQueryTypes, BotResponseTypes } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { handleFollowUp } from '../conversation/create/followUp.ts';
import { createAccessError } from '../conversation/replies.ts';
import { findSpokenAddress } from '../language/spokenAddresses.ts';
import { checkifCallReportDisabled, hasAccess } from './access.ts';
import { findAddressee } from './addressee.ts';
import { handleCreateOrEdit } from './create.ts';
import { findOwnerByName, guessResourceByName, namesOwner } from './guess.ts';
import { handleHelpMessage } from './help.ts';
import { handleGetAnother, handleRetryPrompt, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { executePredefinedQueries } from './queries.ts';
import { canHaveRelated, handleContextQuery, isRelated } from './related.ts';
import {
  createEmptyAnswer,
  fetchWholeList,
  isAskedInContext,
  processBotQueryRequestForContext,
  type SearchTask,
} from './search.ts';
import { handleSmartListFetch } from './smartLists.ts';
import { extractNameFromQuery } from './words.ts';

const conversation = () => BotConversationHandler.getInstance();

/** Creates the device action of an answer from the one in its request. */
export const toDeviceAction = ({ action, attributes }: NonNullable<BotQueryRequest['deviceAction']>) =>
  Object.assign(new BotDeviceAction(action), { attributes });

export async function runPredefined(
  kind: BotQueryTypes,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const found = await executePredefinedQueries(kind, request, result);
  result.setAllRows(found);
  result.predefinedQueries = true;
  result.userAction = undefined;
  const response = new PredefinedQueryResponseType(BotResponseTypes.PREDEFINED_QUERY);
  response.predefinedQuery = kind;
  result.responseType = response;
  if (kind === BotQueryTypes.PIPELINE) result.resource = 'opportunities';
  const lists = BotMultiRowContextHandler.getInstance();
  // Cards summarize the lists of a briefing, so the user can't choose their records by number.
  if (kind === BotQueryTypes.SALES_BRIEFING) lists.resetContext();
  else lists.setContextByResponse(result, request);
  return result;
}

/** Calls, emails and text messages go to the person that the user names, or to the one in context. */
async function handleDeviceAction(task: SearchTask): Promise<BotQueryResult> {
  const { request, answer, result } = task;
  const { deviceAction } = request;
  if (!deviceAction) return result;
  const address = deviceAction.attributes && findSpokenAddress(deviceAction.action, request.utterance);
  if (address) {
    result.deviceAction = Object.assign(toDeviceAction(deviceAction), { address });
    return result;
  }
  const found = deviceAction.attributes ? await findAddressee(task, deviceAction.attributes) : result;
  if (!found) return handleRetryPrompt(request, result, answer);
  if (!conversation().isInConversation()) found.deviceAction = toDeviceAction(deviceAction);
  return found;
}

/**
 * In "meetings with Aoife Brennan" or "Mallow Creamery's deals", the name belongs to a contact or an account. A search
 * for its words would miss some records, and find others that only contain them in different places.
 */
async function findNamedOwner(request: BotQueryRequest): Promise<void> {
  const { recordName, resource, botResource, child, requestedFields, utterance } = request;
  const isList = resource && resource !== 'accounts' && !child && !requestedFields[0];
  if (
    !isList ||
    !recordName ||
    !namesOwner(utterance, recordName, ['with', 'at', 'of', 'for']) ||
    request.canGuessBotResource ||
    botResource?.context
  )
    return;
  await findOwnerByName(request);
  const owner = request.botResource?.context?.resource;
  if (owner && (await isRelated(resource, owner)).hasRelationShip) request.recordName = undefined;
  else request.botResource = botResource;
}

/** Answers a request that isn't a reply to a question. */
export async function processBotQueryRequest(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  await guessResourceByName(request);
  const { intentType, predefinedQuery, resource } = request;
  if (!(await hasAccess(request)) || (await checkifCallReportDisabled(request))) throw createAccessError(resource);
  if (intentType === 'HELP') return handleHelpMessage(result);
  if (intentType === 'DELETE_SALES_RECORDS') {
    const message = "The assistant can't delete records";
    throw new ResourceError(VKCoreErrorCode.BOT_UNSUPPORTED_REQUEST, message, undefined, resource);
  }
  if (predefinedQuery) return runPredefined(predefinedQuery, request, result);
  if (intentType === 'SMART_LIST') return handleSmartListFetch(request, result);
  if (request.isFollowUp) return handleFollowUp(request, result, answer);
  if (request.method === 'GET_ANOTHER') return handleGetAnother(request, result);
  if (request.deviceAction) return handleDeviceAction({ request, answer, result });
  if (request.isCreateOrEdit()) return handleCreateOrEdit(answer, request, result);
  await findNamedOwner(request);
  // "Her deals that close this month" still refers to the person in context.
  const isNamed = request.recordName !== undefined || (request.params.length > 0 && intentType !== 'GET_IN_CONTEXT');
  const isInContext = request.botResource?.context !== undefined || (isAskedInContext(request) && !isNamed);
  if (isInContext) return handleContextQuery(answer, request, result);
  const found = await processBotQueryRequestForContext({ request, answer, result });
  if (found) return found;
  if (extractNameFromQuery(request, answer)) return promptUserFromMoreInfoOnMlEntity(answer, request, result);
  if (request.params.length > 0) return createEmptyAnswer({ request, answer, result });
  if (!request.resource) return handleContextQuery(answer, request, result);
  const contextRow = /\b(?:all|my)\b/i.test(request.utterance)
    ? undefined
    : BotContextManager.getInstance().getContextRow();
  // After "show Aoife Brennan", "show deals" means hers.
  if (contextRow && (await canHaveRelated(request.resource, contextRow)))
    return handleContextQuery(answer, request, result);
  return fetchWholeList({ request, answer, result });
}
