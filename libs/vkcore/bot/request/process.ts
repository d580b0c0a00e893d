import { DeviceInfoProvider } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { followSavedRecords } from '../context/savedRecords.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { findFreeText } from '../conversation/create/saidValues.ts';
import { answerFromList } from '../conversation/listReplies.ts';
import { constructBotEntities, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { readParams } from '../transform/params.ts';
import { findOrdinal, isCancel, isCommand, isShowing } from '../transform/selection.ts';
import { transform } from '../transform/transform.ts';
import { answerQuestion, isReply, restart } from './answerQuestion.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { handleCreateChild } from './create.ts';
import { logBotUsage } from './usage.ts';

const conversation = () => BotConversationHandler.getInstance();

/** Returns the analysis without the words in the given range. */
function withoutWords({ query, fullEntityMatches, ...answer }: IBotResponse, from: number, to: number): IBotResponse {
  const kept = Object.entries(fullEntityMatches).flatMap(([entity, matches]) => {
    const others = matches.filter(({ beginOffset, endOffset }) => endOffset <= from || beginOffset >= to);
    return others.length > 0 ? [[entity, matches, others] as const] : [];
  });
  const valuesOf = (entity: string, matches: readonly unknown[], others: readonly unknown[]) =>
    (answer.entityMatches[entity] ?? []).filter((_, index) => others.includes(matches[index]));
  return {
    ...answer,
    // Replaces the words with spaces, so that the positions of later matches stay valid.
    query: query.slice(0, from) + ' '.repeat(to - from) + query.slice(to),
    entityMatches: Object.fromEntries(kept.map(([entity, ...of]) => [entity, valuesOf(entity, ...of)])),
    fullEntityMatches: Object.fromEntries(kept.map(([entity, , others]) => [entity, others])),
  };
}

/**
 * Handles requests such as "call the second one": chooses the record from the shown list, then applies the rest of the
 * request to it.
 */
async function answerOrdinal(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const count = BotMultiRowContextHandler.getInstance().getContext()?.response.getRows()?.getRowCount() ?? 0;
  if (count < 2 || request.index >= 0 || BotCreateConversationHandler.getInstance().isCreating) return;
  const pointer = findOrdinal(answer.query, count);
  if (!pointer) return;
  // "A task for the second one" refers to a record, but "a task to call the second one" describes the task.
  const isForRecord =
    pointer.from < findFreeText(answer.query) && /\b(?:for|with)\s+$/i.test(answer.query.slice(0, pointer.from));
  if (request.method === 'CREATE' && !request.child && !isForRecord) return;
  const chosen = await process({ query: String(pointer.index), entityMatches: {}, fullEntityMatches: {} });
  const rest = withoutWords(answer, pointer.from, pointer.to);
  const isChosen = !conversation().isInConversation() && chosen.getRows()?.getRowCount() === 1;
  if (!isChosen || isShowing(rest.query)) return chosen;
  if (request.method !== 'CREATE' || !request.child) return process(rest);
  // The user has just chosen the record for the note, so there is no need to ask.
  const next = Object.assign(await transform(rest), { resource: chosen.resource });
  return finish(await handleCreateChild(rest, next, chosen), next);
}

/**
 * Handles conditions such as "over 50k" that refer to a list: repeats the list's request with the additional condition.
 */
async function filterByNumber(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const lists = BotMultiRowContextHandler.getInstance();
  const list = lists.getContext();
  const resource = list?.response.resource;
  const entities = constructBotEntities(answer, true);
  const isPlain =
    request.method === 'GET' && request.index < 0 && !request.resource && !request.child && !request.isFieldQuery;
  if (!list || !resource || !isPlain || valuesOf(entities, BotEntity.NUMBER_ENTITY).length === 0) return undefined;
  const added = await readParams(entities, Object.assign(request.clone(), { resource }), await loadEntityMap());
  if (added.length === 0) return undefined;
  const kept = list.request.params.filter(({ id }) => !added.some((param) => param.id === id));
  // Clears the words that found the list, which would otherwise be searched again.
  const next = Object.assign(list.request.clone(), { resource, utterance: '', params: [...kept, ...added] });
  return processBotQueryRequest(answer, next, new BotQueryResult());
}

/** Answers an utterance, based on the assistant service's analysis. */
export async function process(answer: IBotResponse): Promise<BotQueryResult> {
  if (!DeviceInfoProvider.getInstance().isOnline()) throw new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline');
  followSavedRecords();
  const request = await transform(answer);
  const pointed = await answerOrdinal(answer, request);
  if (pointed) return pointed;
  const pending = conversation().getLastConversation();
  const question = conversation().userAction?.type;
  const reply = new BotConversation(request, new BotQueryResult(), answer);
  if (pending && question && isReply(request, question, pending.request))
    return finish(await answerQuestion(pending, reply), request);
  if (isCancel(request.utterance)) return restart(request);
  // The user asks for something else, so an unfinished record is discarded.
  if (pending) conversation().resetConversation();
  BotCreateConversationHandler.getInstance().resetConversation(true);
  const narrowed = await filterByNumber(answer, request);
  if (narrowed) return finish(narrowed, request);
  const fromList = isCommand(request.utterance) ? undefined : await answerFromList(answer, request);
  if (fromList) return finish(fromList, request);
  VKCoreLogger.getLogger().info(`Processing a request for ${request.resource} by ${request.method}`);
  logBotUsage(request.resource, UsageAction.BOT_INTENT);
  return finish(await processBotQueryRequest(answer, request, reply.response), request);
}

/** If a single record was found, makes it the context of the conversation. */
function finish(result: BotQueryResult, request: BotQueryRequest): BotQueryResult {
  const lists = BotMultiRowContextHandler.getInstance();
  lists.isLatest = lists.getContext()?.response === result;
  result.intent ??= request.method;
  result.isSingularResource ??= request.botResource?.isSingular;
  if (!conversation().isInConversation() && !result.userAction) {
    // A briefing isn't about a single record, even if its last list contains only one.
    if (result.rows.size > 1) BotContextManager.getInstance().resetPreviousContext();
    else BotContextManager.getInstance().setContextByResponse(result, request);
  }
  return result;
}
