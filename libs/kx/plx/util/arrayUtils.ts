/**
 * Compares, searches and edits lists; `insert` returns a new list, while `removeItem` changes the
 * one it gets.
 */
function equals(first: readonly unknown[], second: readonly unknown[]): boolean {
  // Without the length check, a list would equal a longer one that starts with the same items.
  return first.length === second.length && first.every((item, index) => item === second[index]);
}

function hasAnyItem<Item>(items: readonly Item[], wanted: readonly Item[]): boolean {
  return wanted.some((item) => items.includes(item));
}

function hasAllItems<Item>(items: readonly Item[], wanted: readonly Item[]): boolean {
  // An empty `wanted` gives true here, but false in `hasAnyItem`.
  return wanted.every((item) => items.includes(item));
}

/** For lists that are searched repeatedly. Pass the result to `hasAnyMapItem`. */
function createBooleanMap<Item>(items: readonly Item[] | undefined): ReadonlyMap<Item, true> {
  // Undefined items give an empty map.
  return new Map(items?.map((item) => [item, true]));
}

function hasAnyMapItem<Item>(map: ReadonlyMap<Item, true>, items: readonly Item[]): boolean {
  return items.some((item) => map.has(item));
}

/** Returns a new list with the inserted items at `index`. */
function insert<Item>(items: readonly Item[], inserted: readonly Item[], index: number): Item[] {
  return items.toSpliced(index, 0, ...inserted);
}

/** Modifies the list. */
function removeItem<Item>(items: Item[], item: Item): void {
  const index = items.indexOf(item);
  // For a missing item the index is -1, and `splice(-1, 1)` would remove the last item. Of
  // duplicates, only the first is removed.
  if (index >= 0) items.splice(index, 1);
}

export const ArrayUtils = {
  equals,
  hasAnyItem,
  hasAllItems,
  createBooleanMap,
  hasAnyMapItem,
  insert,
  removeItem,
} as const;
