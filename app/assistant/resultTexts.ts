import { bot, type model } from 'vkcore';
import type { Labels, Said } from './said.ts';
import { getTranslatedText } from './texts.ts';

/** The first page of a long list knows how long that is. */
export const countOf = (rows: model.CollectionOfRows | undefined): number =>
  Math.max(rows?.totalResults ?? 0, rows?.getRowCount() ?? 0);

const wordsIn = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

const longestQuote = 60;

/** What the user said, as far as it is needed to know it again. */
export const quote = (text: string): string =>
  text.length > longestQuote ? `${text.slice(0, longestQuote).trimEnd()}…` : text;

/** By what words a list on show was narrowed down. */
function filterOf({ botQuery, searchText = '' }: bot.PickOneUserAction): string {
  const params: unknown = typeof botQuery === 'object' && botQuery !== null && Reflect.get(botQuery, 'params');
  const [first] = Array.isArray(params) ? params : [];
  return (typeof first === 'object' && first !== null && wordsIn(Reflect.get(first, 'value'))) || searchText;
}

/** How many records were found. */
export function getResultsMessage(message: bot.BotMessage, count: number, labels: Labels): Said {
  const { userAction, responseType, searchText = '', isFilter, parentRecordName } = message;
  const types = { OBJ_TYPE: labels.one, OBJ_TYPE_PLURAL: labels.many, PARENT: parentRecordName || 'none' };
  const pickOne = userAction instanceof bot.PickOneUserAction ? userAction : undefined;
  if (pickOne?.hasSuggestions) {
    const none = searchText ? [getTranslatedText('VK_RESULTS', { COUNT: 0, ...types })] : [];
    // Those that were not fetched have no number to choose them by.
    const COUNT = (message.suggestionRows ?? message.rows)?.getRowCount() ?? 0;
    return { lines: [...none, getTranslatedText('VK_APPT_FOLLOWUP_SUGGEST', { COUNT })] };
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
