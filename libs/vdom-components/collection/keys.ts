/**
 * Selected items of a collection: those in `keys`, or all except those in `deletedKeys`. Changes create a new object.
 */
export type SelectedKeys<Key = unknown> =
  | { readonly all: false; readonly keys: ReadonlySet<Key> }
  | { readonly all: true; readonly deletedKeys: ReadonlySet<Key> };

export const noKeys: SelectedKeys<never> = { all: false, keys: new Set() };

export function isKeyDefined<Key>(key: Key): key is NonNullable<Key> {
  return key !== undefined && key !== null;
}

export function containsKey<Key>(selected: SelectedKeys<Key> | undefined, key: Key): boolean {
  if (!selected) return false;
  return selected.all ? !selected.deletedKeys.has(key) : selected.keys.has(key);
}

/** Whether more than one item is selected. If all are selected, their number isn't known, and the result is true. */
export function holdsSeveral(selected: SelectedKeys): boolean {
  return selected.all || selected.keys.size > 1;
}

/** Returns the same object if the key is already selected. */
export function addKey<Key>(selected: SelectedKeys<Key>, key: Key): SelectedKeys<Key> {
  if (containsKey(selected, key)) return selected;
  return selected.all
    ? { all: true, deletedKeys: without(selected.deletedKeys, key) }
    : { all: false, keys: new Set(selected.keys).add(key) };
}

/** Returns the same object if the key isn't selected. With `keepsOne`, the last selected key stays. */
export function removeKey<Key>(selected: SelectedKeys<Key>, key: Key, keepsOne = false): SelectedKeys<Key> {
  if (!containsKey(selected, key)) return selected;
  if (selected.all) return { all: true, deletedKeys: new Set(selected.deletedKeys).add(key) };
  return keepsOne && !holdsSeveral(selected) ? selected : { all: false, keys: without(selected.keys, key) };
}

function without<Key>(keys: ReadonlySet<Key>, key: Key): ReadonlySet<Key> {
  const remaining = new Set(keys);
  remaining.delete(key);
  return remaining;
}
