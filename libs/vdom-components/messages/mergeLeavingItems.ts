interface Keyed {
  readonly key: unknown;
}

/** Returns the present items in their order. Removed items that are still disappearing stay in their old places. */
export function mergeLeavingItems<Item extends Keyed>(
  before: readonly Item[],
  present: readonly Item[],
  isLeaving: (item: Item) => boolean,
): readonly Item[] {
  const indexOfKey = (key: unknown) => merged.findIndex((item) => item.key === key);
  const merged = [...present];
  let insertionIndex = 0;
  for (const item of before) {
    const index = indexOfKey(item.key);
    if (index >= 0) insertionIndex = index + 1;
    else if (isLeaving(item)) merged.splice(insertionIndex++, 0, item);
  }
  return merged;
}
