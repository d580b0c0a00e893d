import { type BotContext, BotContextManager } from '../context/contextManager.ts';
import type { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';

/** Returns the conditions of a list with new ones. A new condition replaces those on the same field. */
export const replaceConditions = (
  conditions: readonly BotQueryParam[],
  newConditions: readonly BotQueryParam[],
): BotQueryParam[] => [
  ...conditions.filter(({ id }) => !newConditions.some((condition) => condition.id === id)),
  ...newConditions,
];

/**
 * Returns the request for a shown list with new conditions, as in "and prospects?", "bigger than 50k" or "and next month?".
 * Everything else stays: the place, the customer, the other conditions and the order.
 */
export function refineRequest(
  { request, response }: BotContext,
  newConditions: readonly BotQueryParam[],
  order?: BotQueryRequest['furtherProcessing'],
): BotQueryRequest {
  const { resource, parentResource } = response;
  // "Just the deals" after a customer doesn't name the customer again.
  const isOfContext = parentResource && BotContextManager.getInstance().getContextRow(parentResource) !== undefined;
  return Object.assign(request.clone(), {
    ...(isOfContext && { intentType: 'GET_IN_CONTEXT' }),
    resource,
    // Its words would otherwise be searched again.
    utterance: '',
    params: replaceConditions(request.params, newConditions),
    furtherProcessing: order ?? request.furtherProcessing,
  });
}
