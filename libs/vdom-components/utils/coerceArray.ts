const isList = <Item>(value: Item | readonly Item[]): value is readonly Item[] => Array.isArray(value);

/** Lets callers give one thing where a list is meant. */
export function coerceArray<Item>(value: Item | readonly Item[]): readonly Item[] {
  return isList(value) ? value : [value];
}
