/*
 * Reads the items that the user picked in search results from the local store, where each is a
 * JSON text, and returns either the records or the actions among them, in stored order.
 */
import { Constants } from '../../constants/index.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

/** What the user picked in search results: a record or an action. The latest comes first. */
type PickedItem =
  | { readonly isData: true; readonly objectType: string; readonly primaryKey: string | number }
  | { readonly isData: false; readonly action: string };

function readPickedItems(): readonly PickedItem[] {
  const texts = WebStoreFactory.getLocalStore().get(Constants.RECENT_SEARCHED_ITEMS);
  return Array.isArray(texts) ? texts.map((text) => JSON.parse(String(text)) as PickedItem) : [];
}

/**
 * Without `resource`, records of all types are returned. Keys become strings, so 7 is returned as
 * "7".
 */
export function getPickedRecords(resource?: string): readonly { objectType: string; primaryKey: string }[] {
  return readPickedItems().flatMap((item) => {
    if (!item.isData || (resource && item.objectType !== resource)) return [];
    return { objectType: item.objectType, primaryKey: String(item.primaryKey) };
  });
}

export function getPickedActions(): readonly string[] {
  return readPickedItems().flatMap((item) => (item.isData ? [] : item.action));
}
