const isList = <Item>(value: Item | readonly Item[]): value is readonly Item[] => Array.isArray(value);

/** Lets callers pass a single value instead of an array. */
export function coerceArray<Item>(value: Item | readonly Item[]): readonly Item[] {
  return isList(value) ? value : [value];
}
