import { store } from '../../state/store.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { NoActionMessageResponseType } from '../contract/responseTypes.ts';
import { BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { isAboutSave } from '../conversation/create/confirmation.ts';
import { BotMessage } from '../store/botMessage.ts';

const { NO_ACTION_MESSAGE } = BotResponseTypes;

const isOutcome = ({ userAction, responseType }: BotMessage) =>
  userAction?.type === BotUserActionType.MESSAGE || responseType?.type === NO_ACTION_MESSAGE;

/** Handles "did you save it": repeats the question if the record isn't saved yet, or else the last outcome. */
export function repeatLastOutcome(): BotQueryResult {
  const conversation = BotConversationHandler.getInstance();
  const question = isAboutSave(conversation.userAction) ? conversation.repeatQuestion() : undefined;
  if (question) return question;
  const messages: readonly unknown[] = store.getState().bot.messages?.data ?? [];
  const last = messages.filter((message) => message instanceof BotMessage).findLast(isOutcome);
  if (!last) {
    const messageId = 'CANCEL_TRANSACTION';
    const responseType = Object.assign(new NoActionMessageResponseType(NO_ACTION_MESSAGE), { messageId });
    return Object.assign(new BotQueryResult(), { responseType });
  }
  const { resourceName: resource, rows, userAction, responseType, child } = last;
  const result = Object.assign(new BotQueryResult(), { resource, userAction, child, responseType });
  if (resource && rows) result.setRows(resource, rows);
  return result;
}
