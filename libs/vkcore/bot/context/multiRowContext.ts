import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { EntityValue } from '../contract/botResponse.ts';
import { type BotContext, BotContextManager } from './contextManager.ts';

interface BotListContext extends BotContext {
  readonly entityMatches: Readonly<Record<string, readonly EntityValue[]>> | undefined;
}

/** Remembers the last list, so that the user can filter it or choose from it. */
export class BotMultiRowContextHandler {
  #context: BotListContext | undefined;
  /**
   * Whether nothing else has been shown since this list. Only then can words filter it. Numbers can choose from it for
   * longer.
   */
  isLatest = false;

  static getInstance(): BotMultiRowContextHandler {
    return Runtime.current.getOfUser(BotMultiRowContextHandler);
  }

  setContextByResponse(
    response: BotQueryResult,
    request: BotQueryRequest,
    entityMatches?: Readonly<Record<string, readonly EntityValue[]>>,
  ): void {
    this.#context = { request, response, entityMatches };
  }

  getContext(): BotListContext | undefined {
    return this.#context;
  }

  resetContext(): void {
    this.#context = undefined;
  }
}

/** Returns the answer to whose records numbers refer: the last list, or the record in context if there was no list. */
export function getNumberedAnswer(): BotContext | undefined {
  const list = BotMultiRowContextHandler.getInstance().getContext();
  if (list?.response.getRows()?.rows.length) return list;
  const contexts = BotContextManager.getInstance();
  return contexts.getContextRow() && contexts.getContext();
}

export const countNumberedRecords = (): number => getNumberedAnswer()?.response.getRows()?.rows.length ?? 0;
