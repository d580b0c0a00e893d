import type { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { isDueDate } from '../conversation/create/confirmation.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { askNext } from '../conversation/create/questions.ts';
import { applyRequestedChanges, refuseChanges } from '../conversation/create/requestedChanges.ts';
import { namesOf } from '../language/entities.ts';
import { type Answer, isCorrection, nameEntities } from './replyKinds.ts';

const createHandler = () => BotCreateConversationHandler.getInstance();

/** Entities in a sentence that only says a day, a time or a priority. */
const valueEntities: readonly string[] = [
  BotEntity.NEW_VALUE_ENTITY,
  BotEntity.LIST_VALUE_ENTITY,
  BotEntity.DATE_ENTITY,
  BotEntity.DURATION_ENTITY,
  BotEntity.TIME_ENTITY,
  BotEntity.STOPWORDS_ENTITY,
];

export const isSubjectOpen = ({ question }: BotConversation): boolean =>
  question === BotUserActionType.CREATE_FIELD_INPUT &&
  createHandler().field?.name === 'Subject' &&
  !createHandler().child;

/** Whether a sentence is no subject: "yes", "the first one", "how many are overdue" or "tasks due today". */
export const isNoSubject = ({ intentType = '', userSelection, botResource }: BotQueryRequest): boolean =>
  userSelection?.yes_no !== undefined ||
  ['SELECT', 'FILTER_SALES_RECORDS', 'COUNT_SALES_RECORDS'].includes(intentType) ||
  (intentType === 'GET_SALES_RECORDS' && botResource?.isSingular === false);

/**
 * Changes another value of a record before the user has answered "Subject?", as in "make it Friday" or "due Friday".
 */
export async function correctUnfinished(pending: BotConversation, { request }: BotConversation): Answer {
  const handler = createHandler();
  if (!isSubjectOpen(pending)) return undefined;
  const { values, pronoun, newValueText, utterance } = request;
  const hasOnly = (entities: readonly string[]) => namesOf(values).every((entity) => entities.includes(entity));
  const isDay = isDueDate(request, handler.resource) || hasOnly(valueEntities);
  if (!isDay && !(isCorrection(request) && pronoun)) return undefined;
  if (await applyRequestedChanges(handler.row, request, handler.layoutFields)) return askNext(pending);
  // "Make it 3 o'clock" is no subject, even if the record has no time. "Change it to blue" can be one.
  const isText = hasOnly([...nameEntities, BotEntity.TEXT_ENTITY]);
  return isText ? undefined : refuseChanges(handler.row, request, newValueText ?? utterance);
}
