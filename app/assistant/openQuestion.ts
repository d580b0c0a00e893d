import { bot, Runtime } from 'vkcore';

/**
 * A new message id from the moment when the user first opened the chat since the app started. Questions with lower ids
 * can't be answered, because the core has forgotten them.
 */
class FirstVisit {
  readonly id = Number(bot.newMessageId());
}

/** Call this before the chat shows anything. */
export const rememberFirstVisit = (): number => Runtime.current.getOfUser(FirstVisit).id;

const isInConversation = (): boolean => bot.BotConversationHandler.getInstance().isInConversation();

/**
 * Returns the index of the first message whose buttons and cards can still answer the assistant. That's the first one
 * after the user's last message. If the user's last answer led to an error, they can answer the open question again.
 */
export function findFirstOpenMessage(
  messages: readonly bot.BotMessage[],
  firstVisit = rememberFirstVisit(),
  isQuestionOpen = isInConversation(),
): number {
  let end = messages.length;
  while (isQuestionOpen && messages[end - 1]?.errorCode) {
    end--;
    while (end > 0 && !messages[end - 1]?.isBot) end--;
  }
  let firstOpen = end;
  for (let message = messages[firstOpen - 1]; message?.isBot; message = messages[firstOpen - 1]) {
    if (Number(message.id) <= firstVisit) break;
    firstOpen--;
    // The user has left a form, so all earlier questions are closed.
    if (message.userAction?.type === bot.BotUserActionType.MESSAGE) break;
  }
  return firstOpen;
}
