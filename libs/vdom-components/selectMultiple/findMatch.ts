import type { ListData } from '../collection/listView/listData.ts';
import { type ItemContext, type ItemText, textOf } from './itemContext.ts';

/**
 * Returns the only row that a search has found, or the one whose whole text was typed. If the user has
 * pressed arrow keys, returns the row to which they lead: `steps` is 1 for the first one.
 */
export function findMatch(
  data: ListData | null | undefined,
  searchText: string,
  itemText: ItemText | null | undefined,
  steps = 0,
): ItemContext | undefined {
  if (!data || !searchText) return undefined;
  const items = data.data.map(({ data, metadata }) => ({ key: metadata.key, data, metadata }));
  const text = searchText.trim().toLocaleLowerCase();
  const isOnly = data.totalSize === 1 && data.sizePrecision === 'exact';
  if (isOnly || steps > 0) return items[steps - 1] ?? items.at(-1);
  return items.find((item) => textOf(item, itemText).toLocaleLowerCase() === text);
}
