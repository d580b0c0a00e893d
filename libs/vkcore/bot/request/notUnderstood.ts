import { BotQueryResult } from '../contract/botQueryResult.ts';
import { MessageUserAction } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';

/** Says something without changing the state of the conversation. */
export const createRemark = (message: string): BotQueryResult =>
  Object.assign(new BotQueryResult(), {
    userAction: Object.assign(new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE), { message }),
  });

/**
 * Says which words the assistant doesn't understand. Changes nothing else: an open question, its record, the last list
 * and the selected record all stay.
 */
export function createNotUnderstood(
  unknownWords: readonly string[],
  message: 'not_understood' | 'not_in_list' | 'unclear_day' = 'not_understood',
): BotQueryResult {
  const userAction = new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE);
  const question = BotConversationHandler.getInstance().getLastConversation()?.question;
  Object.assign(userAction, { message, unknownWords, question });
  return Object.assign(new BotQueryResult(), { userAction });
}
