import { bot } from 'vkcore';

const isAsked = (): boolean => bot.BotConversationHandler.getInstance().isInConversation();

/** The core still knows what the last answer was about. It forgets that when the app ends. */
const isRemembered = (): boolean =>
  isAsked() ||
  bot.BotMultiRowContextHandler.getInstance().getContext() !== undefined ||
  bot.BotContextManager.getInstance().getContext() !== undefined;

/**
 * Where the messages begin whose buttons and cards still answer the assistant: those since the user last said something. A
 * button that failed can be pressed again, as long as its question waits.
 */
export function findOpenFrom(
  messages: readonly bot.BotMessage[],
  isKnown = isRemembered(),
  isWaiting = isAsked(),
): number {
  if (!isKnown) return messages.length;
  let end = messages.length;
  while (isWaiting && messages[end - 1]?.errorCode) {
    end--;
    while (end > 0 && !messages[end - 1]?.isBot) end--;
  }
  let from = end;
  while (messages[from - 1]?.isBot) {
    from--;
    // A form has been left: what was asked before it is over.
    if (messages[from]?.userAction?.type === bot.BotUserActionType.MESSAGE) break;
  }
  return from;
}
