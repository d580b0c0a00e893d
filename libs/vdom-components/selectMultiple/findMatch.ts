import type { ListData } from '../collection/listView/listData.ts';
import { type ItemContext, type ItemText, textOf } from './itemContext.ts';

/**
 * Returns the only row that a search has found, or the one whose whole text was typed. With `takesFirst`, returns the
 * first row that was found.
 */
export function findMatch(
  data: ListData | null | undefined,
  searchText: string,
  itemText: ItemText | null | undefined,
  takesFirst = false,
): ItemContext | undefined {
  if (!data || !searchText) return undefined;
  const items = data.data.map(({ data, metadata }) => ({ key: metadata.key, data, metadata }));
  const text = searchText.trim().toLocaleLowerCase();
  const isOnly = data.totalSize === 1 && data.sizePrecision === 'exact';
  return isOnly || takesFirst ? items[0] : items.find((item) => textOf(item, itemText).toLocaleLowerCase() === text);
}
