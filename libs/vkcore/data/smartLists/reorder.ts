import type { CollectionOfRows } from '../../model/collectionOfRows.ts';

/** Puts those rows first that other lists have too, in the order of these lists. */
export function bringForward(
  collection: CollectionOfRows,
  ...preferred: readonly CollectionOfRows[]
): CollectionOfRows {
  const rows = collection.getRows();
  const byKey = new Map(rows.map((row) => [row.getUniqueKey(), row]));
  const first = new Set(
    preferred.flatMap((list) => list.getRows().flatMap((row) => byKey.get(row.getUniqueKey()) ?? [])),
  );
  collection.setRows([...first, ...rows.filter((row) => !first.has(row))]);
  return collection;
}
