import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { EntityValue } from '../contract/botResponse.ts';
import type { BotContext } from './contextManager.ts';

interface BotListContext extends BotContext {
  readonly entityMatches: Readonly<Record<string, readonly EntityValue[]>> | undefined;
}

/** Remembers the last list, so that the user can filter it or choose from it. */
export class BotMultiRowContextHandler {
  #context: BotListContext | undefined;
  /** Earlier lists in the last answer, if it had several. */
  otherLists: readonly BotQueryResult[] = [];
  /** All lists in the last answer if it had several, also the empty ones. Further conditions are for all of them. */
  answeredLists: readonly BotContext[] = [];
  /**
   * The last answer if it was an empty list. Numbers still refer to the list before, and so do filters unless they
   * replace one of the empty list.
   */
  emptyContext: BotContext | undefined;
  /** Key of the record that the user has chosen last by its number. */
  chosenKey: string | undefined;
  /** Whether the user has asked for other records since, but wasn't understood. */
  isOutdated = false;

  static getInstance(): BotMultiRowContextHandler {
    return Runtime.current.getOfUser(BotMultiRowContextHandler);
  }

  setContextByResponse(
    response: BotQueryResult,
    request: BotQueryRequest,
    entityMatches?: Readonly<Record<string, readonly EntityValue[]>>,
  ): void {
    this.#context = { request, response, entityMatches };
    this.otherLists = [];
    this.answeredLists = [];
    this.emptyContext = undefined;
    this.chosenKey = undefined;
    this.isOutdated = false;
  }

  getContext(): BotListContext | undefined {
    return this.#context;
  }

  resetContext(): void {
    this.#context = undefined;
    this.otherLists = [];
    this.answeredLists = [];
    this.emptyContext = undefined;
    this.chosenKey = undefined;
    this.isOutdated = false;
  }
}
