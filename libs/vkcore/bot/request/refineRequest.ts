import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { type BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { search } from './queries.ts';
import { onlyRow } from './rows.ts';

/** Returns the conditions of a list with new ones. A new condition replaces those on the same field. */
export const replaceConditions = (
  conditions: readonly BotQueryParam[],
  newConditions: readonly BotQueryParam[],
): BotQueryParam[] => [
  ...conditions.filter(({ id }) => !newConditions.some((condition) => condition.id === id)),
  ...newConditions,
];

/**
 * Returns the name in the last search. Undefined if nothing was found because no customer has this name: repeating it would
 * never find anything.
 */
export async function getKeptName(): Promise<string | undefined> {
  const { request, response } = BotMultiRowContextHandler.getInstance().lastSearch ?? {};
  const words = request?.recordName;
  if (!words || response?.getRows()?.rows.length) return words;
  const find = (resource: string) => search({ resource, words, limit: 1 });
  const found = await Promise.all(['accounts', 'contacts'].map(find));
  return found.some(({ rows }) => rows.length > 0) ? words : undefined;
}

/**
 * Returns the last search with changes, as in "and prospects?", "bigger than 50k", "and next month?" or "and in Cork?".
 * Everything else stays: the type, the place, the customer, the other conditions and the order. Undefined if there was no
 * search.
 */
export function refineLastSearch(changes: Partial<BotQueryRequest>): BotQueryRequest | undefined {
  const { request, response, owner } = BotMultiRowContextHandler.getInstance().lastSearch ?? {};
  if (!request || !response?.resource) return undefined;
  const { resource } = response;
  const next = Object.assign(request.clone(), {
    resource,
    // Its words would otherwise be searched again.
    utterance: '',
    canGuessBotResource: false,
    ...changes,
  });
  // A new name or place replaces the customer.
  if (!owner || changes.botResource) return next;
  const context = owner._getResourceName();
  const shown = Object.assign(new BotQueryResult(), { resource: context });
  shown.setRows(context, onlyRow(owner));
  // The user may have opened another customer since the search.
  BotContextManager.getInstance().setContextByResponse(
    shown,
    Object.assign(new BotQueryRequest(), { resource: context }),
  );
  return Object.assign(next, {
    recordName: undefined,
    botResource: { ...next.botResource, context: { resource: context } },
  });
}
