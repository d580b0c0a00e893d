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
    const known = row.get(name);
    const isPart = isChildCollection(value) && value.hasMore && isChildCollection(known);
    row.put(name, isPart ? renewItems(known, value, children.get(name)?.primaryKey ?? '') : value);
  }
  row.baseEtag = null;
}

function renewItems(known: ChildCollection, page: ChildCollection, keyName: string): ChildCollection {
  const sent = new Map(page.items.map((item) => [item[keyName], item]));
  const byWrite = new Map(page.items.map((item) => [item[records.CONFLICT_ID] ?? undefined, item]));
  const kept = known.items.map((item) => {
    // A new item may not have the server's key yet.
    const renewed = sent.get(item[keyName]) ?? byWrite.get(item[records.CONFLICT_ID] ?? {});
    sent.delete(renewed?.[keyName]);
    return renewed ?? item;
  });
  return { ...known, items: [...kept, ...sent.values()] };
}
