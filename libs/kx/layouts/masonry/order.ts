/** The list with this item at an index of what the others are. It need not have been there. */
export function place<Item>(items: readonly Item[], item: Item, index: number): readonly Item[] {
  return items.filter((other) => other !== item).toSpliced(index, 0, item);
}

/** The list with this item beside another one. */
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
