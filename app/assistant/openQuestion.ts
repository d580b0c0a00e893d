import { bot, Runtime } from 'vkcore';

/**
 * A new message id from the moment when the user first opened the chat since the app started. Questions with lower ids
 * can't be answered, because the core has forgotten them. It only reopens the last one if it's about an unsaved record.
 */
class FirstVisit {
  readonly id = Number(bot.newMessageId());
}

/** Call this before the chat shows anything. */
export const rememberFirstVisit = (): number => Runtime.current.getOfUser(FirstVisit).id;

const isInConversation = (): boolean => bot.BotConversationHandler.getInstance().isInConversation();

/** Whether the conversation is as it was before the user's last message. */
const hasChangedNothing = ({ errorCode, userAction }: bot.BotMessage, isQuestionOpen: boolean): boolean =>
  errorCode
    ? isQuestionOpen
    : userAction instanceof bot.MessageUserAction &&
      ['not_understood', 'not_in_list', 'thanks'].includes(userAction.message ?? '');

/**
 * Returns the index of the first message whose buttons and cards can still answer the assistant. That's the first one
 * after the user's last message. If the assistant didn't understand that one, or couldn't answer it, the buttons and
 * cards before it can still be used.
 */
export function findFirstOpenMessage(
  messages: readonly bot.BotMessage[],
  firstVisit = rememberFirstVisit(),
  isQuestionOpen = isInConversation(),
): number {
  let end = messages.length;
  for (let last = messages[end - 1]; last && hasChangedNothing(last, isQuestionOpen); last = messages[end - 1]) {
    end--;
    while (end > 0 && !messages[end - 1]?.isBot) end--;
  }
  let firstOpen = end;
  for (let message = messages[firstOpen - 1]; message?.isBot; message = messages[firstOpen - 1]) {
    const isReopened = isQuestionOpen && firstOpen === messages.length;
    if (Number(message.id) <= firstVisit && !isReopened) break;
    firstOpen--;
    // The user has left a form, so all earlier questions are closed.
    if (message.userAction?.type === bot.BotUserActionType.MESSAGE) break;
  }
  return firstOpen === end ? messages.length : firstOpen;
}
