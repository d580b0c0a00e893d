import { bot } from 'vkcore';

/** The core still knows what the last answer was about. It forgets that when the app ends. */
const isRemembered = (): boolean =>
  bot.BotConversationHandler.getInstance().isInConversation() ||
  bot.BotMultiRowContextHandler.getInstance().getContext() !== undefined ||
  bot.BotContextManager.getInstance().getContext() !== undefined;

/**
 * Where the messages begin whose buttons and cards still answer the assistant: those since the user last said something. A
 * button that failed can be pressed again, as long as its question waits.
 */
export function findOpenFrom(messages: readonly bot.BotMessage[], isKnown = isRemembered()): number {
  if (!isKnown) return messages.length;
  let end = messages.length;
  while (end > 0 && messages[end - 1]?.errorCode && bot.BotConversationHandler.getInstance().isInConversation()) {
    end--;
    while (end > 0 && !messages[end - 1]?.isBot) end--;
  }
  let from = end;
  while (from > 0 && messages[from - 1]?.isBot) {
    const action = messages[from - 1]?.userAction;
    // A form has been left: what was asked before it is over.
    if (action?.type === bot.BotUserActionType.MESSAGE) return from - 1;
    from--;
  }
  return from;
}
