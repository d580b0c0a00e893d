import { batch, type ObservableArray } from 'kxs/kxobservable';
import { parseExactly } from 'platform';
import { log, type model } from 'vkcore';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { Constants } from '../../vocabulary/index.ts';
import { type ItemTemplate, replaceItems } from '../templateItem.ts';
import { findPendingContact } from '../values/pendingContacts.ts';
import { type CardData, fillSuggestion, type SuggestionCard } from './suggestionCards.ts';
import { getSuggestionCardTitle, getSuggestionReason, objectTypeOf, type Suggestion } from './suggestionTexts.ts';

const { NEW, VIEWED } = Constants.RECIPIENT_RESPONSE_CODE;

/** Whether the user has neither dismissed the suggestion nor acted on it, even if the server doesn't know that yet. */
const isOpen = (row: model.Row) =>
  [NEW, VIEWED].some((code) => row.get('RecipientResponseCode') === code) &&
  findPendingContact(row.get('ParentObjectId')) === undefined;

export const getFilteredSalesSuggestions = async (rows: readonly model.Row[]): Promise<readonly model.Row[]> =>
  rows.filter(isOpen);

export const parseSuggestion = (row: model.Row): Suggestion =>
  parseExactly(FormattingService.getInstance().formatAttachment(row.get('Suggestion'))) as Suggestion;

/** Returns an empty list if the suggestion is invalid, so that the others are shown. */
function readSuggestion(row: model.Row): readonly CardData[] {
  try {
    const suggestion = parseSuggestion(row);
    return [
      {
        subject: getSuggestionCardTitle(suggestion),
        reason: getSuggestionReason(suggestion),
        key: row.getPrimaryKeyValue(),
        userActionResource: objectTypeOf(suggestion),
        userActionData: suggestion.userActionData,
        suggestionRow: row,
      },
    ];
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read a suggestion: ', error);
    return [];
  }
}

export const readOpenSuggestions = (rows: readonly model.Row[]): readonly CardData[] =>
  rows.filter(isOpen).flatMap(readSuggestion);

/** Shows the suggestions that are still open. Existing cards are reused by position. */
export function populateSalesSuggestionsIntoListTemplate(
  rows: readonly model.Row[],
  template: ItemTemplate,
  items: ObservableArray<SuggestionCard>,
): void {
  const current = items.peek();
  const suggestions = readOpenSuggestions(rows);
  batch(() =>
    replaceItems(
      items,
      suggestions.map((data, at) => fillSuggestion(current[at], template, data, 'salesSuggestions')),
    ),
  );
}
