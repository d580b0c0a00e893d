import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { type BotContext, Mentions, rowsOf } from './mentions.ts';

const mentions = () => Mentions.getInstance();
const hasRows = (context: BotContext) => rowsOf(context).length > 0;

/** Finds the last list in the conversation, so that the user can filter it or choose from it. */
export class BotMultiRowContextHandler {
  static getInstance(): BotMultiRowContextHandler {
    return Runtime.current.getOfUser(BotMultiRowContextHandler);
  }

  setContextByResponse(response: BotQueryResult, request: BotQueryRequest): void {
    this.setContexts([{ request, response }]);
  }

  /** Remembers an answer with several lists. Further conditions are for all of them. */
  setContexts(contexts: readonly BotContext[]): void {
    const types = contexts.flatMap(({ response }) => response.resource ?? []);
    mentions().add(contexts.some(hasRows) ? 'listed' : 'missing', types, contexts);
  }

  getContext(): BotContext | undefined {
    const { lists, missing } = mentions();
    return lists.findLast(hasRows) ?? lists.at(-1) ?? missing.at(-1);
  }

  resetContext(): void {
    mentions().add('listed');
  }
}
