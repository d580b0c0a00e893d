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

/**
 * Whether the last answer contains the only record of its kind, as "their contacts" can. "The first one" and "the last
 * one" then refer to this record, and other numbers to the list before.
 */
export function isOnlyRelatedRecord(): boolean {
  const contexts = BotContextManager.getInstance();
  const { resource, parentResource } = contexts.getContext()?.response ?? {};
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  return contexts.isCurrent && parentResource !== undefined && resource !== listedType;
}

/** Returns the answer to whose records numbers refer: the last list, or the record in context if there was no list. */
export function getNumberedAnswer(index?: number): BotContext | undefined {
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const isAboutRecord = index === 1 && isOnlyRelatedRecord();
  if (list?.response.getRows()?.rows.length && !isAboutRecord) return list;
  const contexts = BotContextManager.getInstance();
  return contexts.getContextRow() && contexts.getContext();
}

export const countNumberedRecords = (): number => getNumberedAnswer()?.response.getRows()?.rows.length ?? 0;
