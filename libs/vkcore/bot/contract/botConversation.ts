import type { BotQueryRequest } from './botQueryRequest.ts';
import type { BotQueryResult } from './botQueryResult.ts';
import type { IBotResponse } from './botResponse.ts';

/** One turn of a conversation: a request and its answer. */
export class BotConversation {
  /** The pending request that needs the record from this turn as its context. */
  contextRequest: BotQueryRequest | undefined;
  multiRowContextRequest: BotQueryRequest | undefined;
  repeatCount = 0;

  constructor(
    public request: BotQueryRequest,
    public response: BotQueryResult,
    public botResponse?: IBotResponse,
  ) {}

  static getConversation(
    request: BotQueryRequest,
    response: BotQueryResult,
    botResponse?: IBotResponse,
  ): BotConversation {
    return new BotConversation(request, response, botResponse);
  }

  increaseRepeatCount(): void {
    this.repeatCount++;
  }
}
