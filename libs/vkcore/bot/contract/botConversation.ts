import type { BotQueryRequest } from './botQueryRequest.ts';
import type { BotQueryResult } from './botQueryResult.ts';
import type { IBotResponse } from './botResponse.ts';
import type { BotUserActionType } from './vocabulary.ts';

/** One turn of a conversation: a request and its answer. */
export class BotConversation {
  /** The pending request that needs the record from this turn. */
  contextRequest: BotQueryRequest | undefined;
  /** Whether the pending request is about the record itself, or about records that belong to it. */
  role: 'subject' | 'parent' = 'subject';
  /** Kind of question that the user was asked. */
  question: BotUserActionType | undefined;
  multiRowContextRequest: BotQueryRequest | undefined;
  repeatCount = 0;
  /** Whether the user has asked for something else since, and was then asked again. */
  isRepeated = false;
  /** Whether the user has corrected the new record in a way that it can't have. */
  hasRefusedCorrection = false;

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
