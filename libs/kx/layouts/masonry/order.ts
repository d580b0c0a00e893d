/** Returns the list with the item at this index. The item can be new, or already in the list. */
export function placeAt<Item>(items: readonly Item[], item: Item, index: number): readonly Item[] {
  return items.filter((other) => other !== item).toSpliced(index, 0, item);
}

/** Returns the list with the item directly before or after another one. */
export function placeBeside<Item>(
  items: readonly Item[],
  item: Item,
  other: Item,
  side: 'before' | 'after',
): readonly Item[] {
  const others = items.filter((each) => each !== item);
  return others.toSpliced(others.indexOf(other) + (side === 'after' ? 1 : 0), 0, item);
}

export const isSameOrder = (first: readonly unknown[], second: readonly unknown[]): boolean =>
  first.length === second.length && first.every((item, index) => item === second[index]);
