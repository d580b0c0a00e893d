import { bot, type model } from 'vkcore';
import type { Labels, MessageTexts } from './messageTexts.ts';
import { getTranslatedText } from './texts.ts';

/** Returns the total number of records if it's known, or the number of fetched ones. */
export const countOf = (rows: model.CollectionOfRows | undefined): number =>
  Math.max(rows?.totalResults ?? 0, rows?.rows.length ?? 0);

const textOrNumber = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

const longestQuote = 60;

/** Shortens a long text that the user has entered. */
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
    // Counts only the fetched suggestions, because only these have a number that the user can say.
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
  // After "call her" or "what's their number", a plain list would look like the answer.
  if (pickOne?.getInContext && count > 1) {
    // An appointment and a task can both be "the one with Ronan".
    const isMixed = new Set(message.rows?.rows.map((row) => row._getResourceName())).size > 1;
    return { text: getTranslatedText('VK_WHICH_RECORD', { COUNT: count, TYPES: isMixed ? 'none' : labels.many }) };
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
