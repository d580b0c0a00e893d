import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler, countNumberedRecords, isOnlyRelatedRecord } from '../context/multiRowContext.ts';
import { followSavedRecords } from '../context/savedRecords.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PickOneUserAction, RequestedFieldUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { findFreeText } from '../conversation/create/saidValues.ts';
import { addReminder, suspendRecord } from '../conversation/create/suspendedRecords.ts';
import { answerFromList } from '../conversation/listReplies.ts';
import { constructBotEntities, matchesOf, valuesOf, withoutWords } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { readParams } from '../transform/params.ts';
import { changesRecord, findOrdinal, isCancel, isCommand, isShowing } from '../transform/selection.ts';
import { transform } from '../transform/transform.ts';
import { answerQuestion, isReply, restart } from './answerQuestion.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { changesRecordAbove, handleCreateChild } from './create.ts';
import { logBotUsage } from './usage.ts';

const conversation = () => BotConversationHandler.getInstance();

/**
 * Handles requests such as "call the second one": chooses the record from the shown list, then applies the rest of the
 * request to it.
 */
async function answerOrdinal(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const count = countNumberedRecords();
  if (count === 0 || request.index >= 0 || BotCreateConversationHandler.getInstance().isCreating) return;
  const onlyOrdinal = isOnlyRelatedRecord() ? findOrdinal(answer.query, 1) : undefined;
  const ordinal = onlyOrdinal?.index === 1 ? onlyOrdinal : findOrdinal(answer.query, count);
  if (!ordinal || (count === 1 && ordinal.index > 1)) return;
  // "On the second" and "make it the fourth" mean days.
  const days = matchesOf(constructBotEntities(answer, true), BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY);
  const isDay = days.some(({ beginOffset, endOffset }) => beginOffset <= ordinal.from && ordinal.from < endOffset);
  const isChoosing = conversation().userAction instanceof PickOneUserAction;
  if ((isDay && !isChoosing) || changesRecord(answer.query.slice(0, ordinal.from))) return;
  // "A task for the second one" refers to a record, but "a task to call the second one" describes the task.
  const isForRecord =
    ordinal.from < findFreeText(answer.query) && /\b(?:for|with)\s+$/i.test(answer.query.slice(0, ordinal.from));
  if (request.method === 'CREATE' && !request.child && !isForRecord) return;
  const chosen = await answerUtterance({ query: String(ordinal.index), entityMatches: {}, fullEntityMatches: {} });
  const remainingAnswer = withoutWords(answer, ordinal.from, ordinal.to);
  const isChosen = !conversation().isInConversation() && chosen.getRows()?.rows.length === 1;
  if (!isChosen || isShowing(remainingAnswer.query)) return chosen;
  if (request.method !== 'CREATE' || !request.child) return answerUtterance(remainingAnswer);
  // The user has just chosen the record for the note, so there is no need to ask.
  const next = Object.assign(await transform(remainingAnswer), { resource: chosen.resource });
  return finish(await handleCreateChild(remainingAnswer, next, chosen), next);
}

/**
 * Handles conditions such as "over 50k" that refer to a list: repeats the list's request with the additional condition.
 */
async function filterByNumber(answer: IBotResponse, request: BotQueryRequest): Promise<BotQueryResult | undefined> {
  const lists = BotMultiRowContextHandler.getInstance();
  const list = lists.getContext();
  const resource = list?.response.resource;
  const entities = constructBotEntities(answer, true);
  const isOnlyCondition =
    request.method === 'GET' && request.index < 0 && !request.resource && !request.child && !request.isFieldQuery;
  if (!list || !resource || !isOnlyCondition || valuesOf(entities, BotEntity.NUMBER_ENTITY).length === 0)
    return undefined;
  const newConditions = await readParams(entities, Object.assign(request.clone(), { resource }), await loadEntityMap());
  if (newConditions.length === 0) return undefined;
  const otherConditions = list.request.params.filter(({ id }) => !newConditions.some((param) => param.id === id));
  // Clears the words that found the list, which would otherwise be searched again.
  const next = Object.assign(list.request.clone(), {
    resource,
    utterance: '',
    params: [...otherConditions, ...newConditions],
  });
  return processBotQueryRequest(answer, next, new BotQueryResult());
}

/**
 * Answers an utterance, based on the assistant service's analysis. Set `isQuestionNew` if the user hadn't seen the open
 * question yet. A reply to an earlier question then repeats it.
 */
export const process = (answer: IBotResponse, isQuestionNew = false): Promise<BotQueryResult> =>
  addReminder(answerUtterance(answer, isQuestionNew));

async function answerUtterance(answer: IBotResponse, isQuestionNew = false): Promise<BotQueryResult> {
  if (isOffline()) throw new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline');
  followSavedRecords();
  const request = await transform(answer);
  const ordinalResult = isQuestionNew ? undefined : await answerOrdinal(answer, request);
  if (ordinalResult) return ordinalResult;
  const pending = conversation().getLastConversation();
  const question = conversation().userAction?.type;
  const reply = new BotConversation(request, new BotQueryResult(), answer);
  const isAnswer = question && pending && isReply(request, question, pending.request);
  if (isAnswer && !(await changesRecordAbove(answer, request))) {
    const repeatedQuestion = isQuestionNew ? conversation().repeatQuestion() : undefined;
    return repeatedQuestion ?? finish(await answerQuestion(pending, reply), request);
  }
  if (isCancel(request.utterance)) return restart(request);
  suspendRecord();
  if (pending) conversation().resetConversation();
  BotCreateConversationHandler.getInstance().resetConversation();
  const filteredResult = await filterByNumber(answer, request);
  if (filteredResult) return finish(filteredResult, request);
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
  const isAnswer = !result.userAction || result.userAction instanceof RequestedFieldUserAction;
  if (!conversation().isInConversation() && isAnswer) {
    // A briefing isn't about a single record, even if its last list contains only one.
    if (result.rows.size > 1) BotContextManager.getInstance().resetPreviousContext();
    else BotContextManager.getInstance().setContextByResponse(result, request);
  }
  return result;
}
