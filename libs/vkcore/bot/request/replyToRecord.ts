import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { PickOneUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler, isAboutSave } from '../conversation/conversationHandler.ts';
import { readWish, takeWholeReply } from '../conversation/create/confirmation.ts';
import { isCorrection } from '../conversation/create/textCorrections.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { hasWholeWords } from '../language/phrases.ts';
import { continuesRequest, isCancel, isCommand, isQuestion } from '../transform/selection.ts';
import { transform } from '../transform/transform.ts';
import { changesType } from './answerQuestion.ts';
import { changesRecordAbove } from './create.ts';

/** Matches requests for something new. "Email is nora@example.com" and "call him Shay" aren't among them. */
const newRequest =
  /^(?:(?:and|also|then|please|can you|could you)[\s,]+)*(?:remind me\b|(?:my|all|any)\b|(?:call|ring|phone|text|message|e-?mail|tell|let) (?!(?:him|her|it) \p{L}+[\s.!]*$)(?!(?:is|number|address)\b)\p{L}|(?:add|create|make|book|schedule|set up|log|put in|new|another) (?:(?:an?|another|new) )+)/iu;

const withoutNo = (text: string) => text.replace(/^(?:(?:no|sorry|actually|wait|oh|hang on|hold on)[\s,]+)+/i, '');

/** Whether an utterance can only be a request, whatever the unsaved record contains. */
function isNewRequest({ method, resource, resourceOriginalString }: BotQueryRequest, text: string): boolean {
  const namesType = resourceOriginalString !== undefined && hasWholeWords(text, resourceOriginalString);
  const isCreation = method === 'CREATE' && resource !== undefined && namesType;
  return (
    isCreation || isQuestion(text) || text.endsWith('?') || isCommand(text) || isCancel(text) || newRequest.test(text)
  );
}

/** Moves "the 10th" to the month of a task that is due in March. Other dates name their month, or depend on today. */
function inMonthOf(row: Row | undefined, reply: IBotResponse): IBotResponse {
  const earlier = ['DueDate', 'ActivityStartDate', 'EffectiveDate'].map((name) => row?.get(name)).find(Boolean);
  const month = new Date(toInstant(earlier));
  const days = valuesOf(constructBotEntities(reply, true), BotEntity.DATE_ENTITY);
  const [day] = days;
  const isBareDay = /\bthe \d{1,2}(?:st|nd|rd|th)[\s.!]*$/i.test(reply.query);
  if (!isObject(day) || days.length > 1 || !isBareDay || !(month.getTime() > Date.now())) return reply;
  const move = (value: unknown) => {
    const moment = new Date(Number(value));
    moment.setFullYear(month.getFullYear(), month.getMonth());
    return moment.getTime();
  };
  const moved = { ...day, date: move(day.date), startDate: move(day.startDate), endDate: move(day.endDate) };
  // The day can already be over in the current month.
  if (moved.endDate < Date.now()) return reply;
  return { ...reply, entityMatches: { ...reply.entityMatches, [BotEntity.DATE_ENTITY]: [moved] } };
}

/**
 * Applies details and corrections to the unsaved record that the assistant has asked about. The service may have taken
 * them for requests, because it doesn't know the question. Undefined for other utterances.
 */
export async function replyToRecord(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const conversation = BotConversationHandler.getInstance();
  const pending = conversation.getLastConversation();
  // After a list, "and in Cork" is about the list.
  const isAboutAnswer = conversation.isRepeated && continuesRequest(answer);
  if (!pending || !answer.asReply || !isAboutSave(conversation.userAction) || isAboutAnswer) return undefined;
  const request = await transform(answer);
  const text = (answer.spokenQuery ?? answer.query).trim();
  // "He says Friday is better" means another day, but "they close on Friday" doesn't.
  const isWish = request.method === 'UPDATE' && /^(?:he|she|they)\b/i.test(text);
  const isOther = isNewRequest(request, text) || changesType(pending.request, request);
  if (isOther || isWish || (await changesRecordAbove(answer, request))) return undefined;
  const [row] = pending.response.getRows()?.rows ?? [];
  const reply = pending.response.child ? { ...answer.asReply, query: text } : inMonthOf(row, answer.asReply);
  return takeWholeReply(pending, new BotConversation(request, new BotQueryResult(), reply));
}

/**
 * Keeps a correction such as "no, 46k" while the assistant asks for the customer of the new record, and repeats the
 * question. Undefined for other utterances, which can name the customer.
 */
export function keepCorrection(answer: IBotResponse): BotQueryResult | undefined {
  const conversation = BotConversationHandler.getInstance();
  const asked = conversation.getLastConversation()?.contextRequest;
  const text = (answer.spokenQuery ?? answer.query).trim();
  const reply = answer.asReply;
  const isAsked = conversation.userAction instanceof PickOneUserAction && asked?.method === 'CREATE' && !asked.child;
  const isChange = reply && (isCorrection(text) || readWish(reply));
  if (!isAsked || !isChange || isQuestion(text) || /\bones?[\s.!]*$/i.test(text)) return undefined;
  const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY } = BotEntity;
  const values = matchesOf(constructBotEntities(reply, true), DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY);
  if (values.length === 0 && !/^(?:make (?:it|that) )?an? /i.test(withoutNo(text))) return undefined;
  asked.corrections = [...asked.corrections, reply];
  return conversation.repeatQuestion();
}
