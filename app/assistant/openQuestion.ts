import { bot, Runtime } from 'vkcore';

/** When the user first opened the chat since the app began. The core has forgotten what was asked before. */
class FirstVisit {
  readonly id = Number(bot.newMessageId());
}

/** To be called before the chat shows anything. */
export const rememberFirstVisit = (): number => Runtime.current.getOfUser(FirstVisit).id;

const isAsked = (): boolean => bot.BotConversationHandler.getInstance().isInConversation();

/**
 * Where the messages begin whose buttons and cards still answer the assistant: those since the user last said something. A
 * button that failed can be pressed again, as long as its question waits.
 */
export function findOpenFrom(
  messages: readonly bot.BotMessage[],
  firstVisit = rememberFirstVisit(),
  isWaiting = isAsked(),
): number {
  let end = messages.length;
  while (isWaiting && messages[end - 1]?.errorCode) {
    end--;
    while (end > 0 && !messages[end - 1]?.isBot) end--;
  }
  let from = end;
  for (let message = messages[from - 1]; message?.isBot; message = messages[from - 1]) {
    if (Number(message.id) <= firstVisit) break;
    from--;
    // A form has been left: what was asked before it is over.
    if (message.userAction?.type === bot.BotUserActionType.MESSAGE) break;
  }
  return from;
}
