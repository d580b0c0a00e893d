import { bot, type model } from 'vkcore';
import type { Labels, MessageTexts } from './messageTexts.ts';
import { getTranslatedText } from './texts.ts';

/** Returns the number of records. On the first page of a long list, that's the total number. */
export const countOf = (rows: model.CollectionOfRows | undefined): number =>
  Math.max(rows?.totalResults ?? 0, rows?.rows.length ?? 0);

const textOrNumber = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

const longestQuote = 60;

/** Shortens the user's text to a length at which they still recognize it. */
export const quote = (text: string): string =>
  text.length > longestQuote ? `${text.slice(0, longestQuote).trimEnd()}…` : text;

/** Returns the text by which the user has filtered the displayed list. */
function filterOf({ botQuery, searchText = '' }: bot.PickOneUserAction): string {
  const params: unknown = typeof botQuery === 'object' && botQuery !== null && Reflect.get(botQuery, 'params');
  const [firstParam] = Array.isArray(params) ? params : [];
  return (
    (typeof firstParam === 'object' && firstParam !== null && textOrNumber(Reflect.get(firstParam, 'value'))) ||
    searchText
  );
}

/** Describes how many records were found. */
export function getResultsMessage(message: bot.BotMessage, count: number, labels: Labels): MessageTexts {
  const { userAction, responseType, searchText = '', isFilter, parentRecordName } = message;
  const types = { OBJ_TYPE: labels.one, OBJ_TYPE_PLURAL: labels.many, PARENT: parentRecordName || 'none' };
  const pickOne = userAction instanceof bot.PickOneUserAction ? userAction : undefined;
  if (pickOne?.hasSuggestions) {
    const nothingFound = searchText ? [getTranslatedText('VK_RESULTS', { COUNT: 0, ...types })] : [];
    // Counts only the fetched suggestions. Users choose one by its number, and the others have none.
    const COUNT = (message.suggestionRows ?? message.rows)?.rows.length ?? 0;
    return { lines: [...nothingFound, getTranslatedText('VK_APPT_FOLLOWUP_SUGGEST', { COUNT })] };
  }
  const query = { USER_QUERY: quote(searchText), ...types };
  if (pickOne?.invalid && (pickOne.repeatCount === 1 || pickOne.repeatCount === 2) && !isFilter) {
    return { text: getTranslatedText('VK_FILTER_EMPTY', query) };
  }
  if (pickOne && isFilter === true) {
    return { text: getTranslatedText('VK_RESULTS_FILTERING', { COUNT: count, USER_QUERY: quote(filterOf(pickOne)) }) };
  }
  if (responseType instanceof bot.SavedSearchResponseType && responseType.savedSearchName) {
    return {
      text: getTranslatedText('VK_SAVED_SEARCH_RESULTS', {
        COUNT: count,
        NAME: responseType.savedSearchName,
        ...types,
      }),
    };
  }
  const isRelevant =
    pickOne?.userRelevantSearch ||
    (userAction instanceof bot.SearchAllResultsUserAction && userAction.userRelevantSearch);
  return { text: getTranslatedText(isRelevant ? 'VK_RESULTS_RELEVANT' : 'VK_RESULTS', { COUNT: count, ...types }) };
}
