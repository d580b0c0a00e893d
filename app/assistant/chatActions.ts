import type { bot, model } from 'vkcore';
import type { BotMessageEvent, BotMessageItem } from '../kestrix-composites/kx-vkm/bot-message/index.ts';

/** What the actions need of the chat's screen. */
export interface Chat {
  readonly stateId: string;
  /** Sends what the user says by a tap. */
  say(text: string, displayLabel?: string): void;
  /** Shows a line of the app's own below the talk. */
  tell(entry: BotMessageItem): void;
  stopReadOut(): void;
  keepScrollPosition(): void;
}

/** What happens when something in the chat asks for action. The members are handlers for `kx-vkm-bot-message`. */
export class ChatActions {
  constructor(readonly chat: Chat) {}

  readonly gotoSummary = (_event: BotMessageEvent<'itemSelection'>): void => {};
  readonly cardSelected = (_event: BotMessageEvent<'cardSelection'>): void => {};
  readonly primaryActionHandler = (_event: BotMessageEvent<'contextualActionSelection'>): void => {};
  readonly toggleFavorite = (_event: BotMessageEvent<'toggleFavorite'>): void => {};
  readonly toggleTask = (_event: BotMessageEvent<'toggleTask'>): void => {};
  readonly toggleObjective = (_event: BotMessageEvent<'toggleObjective'>): void => {};
  readonly showMore = (_event: BotMessageEvent<'showMore'>): void => {};
  readonly displayListSelected = (_event: BotMessageEvent<'displayListSelection'>): void => {};

  /**
   * Calls, writes, scans or opens the form that the last answer asks for, once. What was said before the screen opened
   * asks for nothing more. To be called after each change of the talk.
   */
  actOnNewest(_messages: readonly bot.BotMessage[]): void {}

  doCapture(_objectName: string, _rows: model.CollectionOfRows | undefined): void {}

  end(): void {}
}
