import { DataManager } from '../../data/manager/dataManager.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import { CreateFieldInputUserAction, PromptUserAction } from '../contract/userActions.ts';
import { itemAt } from '../transform/selection.ts';

/** Maximum number of records suggested with a question. */
const MAX_SUGGESTIONS = 5;

/** Returns the likely records, and the most recently opened ones of their type. */
async function querySuggestion(resource: string, likely: readonly Row[]): Promise<CollectionOfRows | undefined> {
  const recent = (await new DataManager().getRecentSearches(resource))?.rows ?? [];
  const keys = likely.map((row) => row.getUniqueKey());
  const rows = [...likely, ...recent.filter((row) => !keys.includes(row.getUniqueKey()))].slice(0, MAX_SUGGESTIONS);
  return rows.length > 0 ? Object.assign(new CollectionOfRows(), { rows, querySuccessful: true }) : undefined;
}

/**
 * Adds likely records to a question that asks for one. The user can choose them by number or tap their cards. Never
 * rejects.
 */
export async function attachSuggestionRows(
  { response }: BotConversation,
  resource?: string,
  likely: readonly Row[] = [],
): Promise<void> {
  const { userAction } = response;
  const canSuggest = userAction instanceof PromptUserAction || userAction instanceof CreateFieldInputUserAction;
  if (!resource || !canSuggest) return;
  try {
    const suggestions = await querySuggestion(resource, likely);
    if (!suggestions) return;
    userAction.hasSuggestions = true;
    response.setSuggestionRows(resource, suggestions);
  } catch (error) {
    VKCoreLogger.getLogger().error(`Failed to suggest ${resource}: `, error);
  }
}

/** Returns the suggested record that a reply chooses by its position. */
export function selectSuggestionRowUsingIndex(
  { response }: BotConversation,
  { request }: BotConversation,
): Row | undefined {
  const { rows = [] } = [...response.suggestionRows.values()][0] ?? {};
  return itemAt(rows, request.index);
}
