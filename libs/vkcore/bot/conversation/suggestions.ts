import { DataManager } from '../../data/manager/dataManager.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import { CreateFieldInputUserAction, PromptUserAction } from '../contract/userActions.ts';
import { findOrdinal } from '../transform/selection.ts';

/** Maximum number of records suggested with a question. */
const offered = 5;

/** Returns the records of a type that the user opened last. */
async function querySuggestion(resource: string): Promise<CollectionOfRows | undefined> {
  const recent = await new DataManager().getRecentSearches(resource);
  const rows = recent?.rows.slice(0, offered) ?? [];
  return rows.length > 0 ? Object.assign(new CollectionOfRows(), { rows, querySuccessful: true }) : undefined;
}

/**
 * Adds likely records to a question that asks for one. The user can choose them by number or tap their cards. Never
 * rejects.
 */
export async function attachSuggestionRows({ request, response }: BotConversation, type?: string): Promise<void> {
  const { userAction } = response;
  const resource = type ?? request.botResource?.context?.resource ?? request.botResource?.resource;
  const canSuggest = userAction instanceof PromptUserAction || userAction instanceof CreateFieldInputUserAction;
  if (!resource || !canSuggest) return;
  try {
    const found = await querySuggestion(resource);
    if (!found) return;
    userAction.hasSuggestions = true;
    response.setSuggestionRows(resource, found);
  } catch (error) {
    VKCoreLogger.getLogger().error(`Failed to suggest ${resource}: `, error);
  }
}

/** Returns the suggested record that a reply refers to by number, or as the last one. */
export function findSuggested({ response }: BotConversation, { request }: BotConversation): Row | undefined {
  const { rows = [] } = [...response.suggestionRows.values()][0] ?? {};
  const index = request.index >= 0 ? request.index : findOrdinal(request.utterance, rows.length)?.index;
  return index === undefined ? undefined : rows[index - 1];
}
