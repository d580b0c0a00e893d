interface Keyed {
  readonly key: unknown;
}

/**
 * Returns the present items in their order. Removed items that are still disappearing stay in their old places between
 * them.
 */
export function mergeLeavingItems<Item extends Keyed>(
  before: readonly Item[],
  present: readonly Item[],
  isLeaving: (item: Item) => boolean,
): readonly Item[] {
  const placeOf = (key: unknown) => merged.findIndex((item) => item.key === key);
  const merged = [...present];
  let place = 0;
  for (const item of before) {
    const at = placeOf(item.key);
    if (at >= 0) place = at + 1;
    else if (isLeaving(item)) merged.splice(place++, 0, item);
  }
  return merged;
}
