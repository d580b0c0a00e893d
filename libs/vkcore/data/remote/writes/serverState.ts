import { records } from '../../../constants/records.ts';
import type { Row } from '../../../model/row.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from '../../../util/values.ts';

/**
 * Updates the row with the server's values. If the server sent only the first page of a collection, keeps the row's
 * further items.
 */
export function applyServerValues(row: Row, server: RecordValues): void {
  const { children } = row.getDefinition().typeDefinition;
  for (const [name, value] of Object.entries(server)) {
    const current = row.get(name);
    const isFirstPage = isChildCollection(value) && value.hasMore && isChildCollection(current);
    row.put(name, isFirstPage ? renewItems(current, value, children.get(name)?.primaryKey ?? '') : value);
  }
  row.baseEtag = null;
}

function renewItems(current: ChildCollection, page: ChildCollection, keyName: string): ChildCollection {
  const pageItems = new Map(page.items.map((item) => [item[keyName], item]));
  const itemsByWrite = new Map(page.items.map((item) => [item[records.CONFLICT_ID] ?? undefined, item]));
  const currentItems = current.items.map((item) => {
    // A new item may not have the server's key yet. Then the ID from its write identifies it.
    const renewed = pageItems.get(item[keyName]) ?? itemsByWrite.get(item[records.CONFLICT_ID] ?? {});
    pageItems.delete(renewed?.[keyName]);
    return renewed ?? item;
  });
  return { ...current, items: [...currentItems, ...pageItems.values()] };
}
