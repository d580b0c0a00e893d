import type { bot } from 'vkcore';
import type { BotMessageItem } from '../kestrix-composites/kx-vkm/bot-message/entryTypes.ts';

/** Turns the messages of the talk into what the chat shows. A message keeps its entries, and so the page their elements. */
export class ChatEntries {
  /** Undefined when a later call has overtaken this one. */
  async build(_messages: readonly bot.BotMessage[]): Promise<readonly BotMessageItem[] | undefined> {
    return [];
  }

  end(): void {}
}
