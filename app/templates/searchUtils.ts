import { type model, webstore } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';

/** Action that the user can start from the search. */
interface Startable {
  getActionId(): string;
}

/**
 * Remembers a search result that the user opened. The core parses these entries to find the records, so their format is
 * fixed.
 */
export function addToSearchedList(item: model.Row, isData: true): void;
export function addToSearchedList(item: Startable, isData: false): void;
export function addToSearchedList(...[item, isData]: [model.Row, true] | [Startable, false]): void {
  const entry = isData
    ? { isData, primaryKey: item.getPrimaryKeyValue(), objectType: item.getDefinition().typeDefinition.resourceName }
    : { isData, action: item.getActionId() };
  putFirst(Constants.RECENT_SEARCHED_ITEMS, JSON.stringify(entry), Constants.RECENT_SEARCHES_LIMIT);
}

export function updateRecentSearchText(text: string): void {
  putFirst(Constants.RECENT_SEARCHED_TEXT, text, Constants.RECENT_SEARCH_TEXT_LIMIT);
}

/** Returns the recent searches, newest first. */
export function getRecentSearchText(): readonly string[] {
  return readTexts(Constants.RECENT_SEARCHED_TEXT);
}

function readTexts(key: string): readonly string[] {
  const texts = webstore.WebStoreFactory.getLocalStore().get(key);
  return Array.isArray(texts) ? texts.map(String) : [];
}

function putFirst(key: string, text: string, limit: number): void {
  const others = readTexts(key).filter((other) => other !== text);
  webstore.WebStoreFactory.getLocalStore().set(key, [text, ...others].slice(0, limit));
}
