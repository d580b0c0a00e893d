import { equals } from '../kernel/keyUtils.ts';
import type { KeySet } from '../providers/keys/keySet.ts';

export type SelectionMode = 'none' | 'single' | 'multiple';

export interface SelectionRules {
  readonly mode: SelectionMode;
  /** Whether the last selected item can't be deselected. */
  readonly isRequired?: boolean;
}

export interface Range<Key> {
  /** Item where the user began the range. It comes first in the selection. */
  readonly from: Key;
  readonly to: Key;
  /** Whether items outside the range stay selected. */
  readonly keepsOthers?: boolean;
}

/** Whether this is the only selected key. False for sets that represent all keys, because their size is unknown. */
export function isOnlySelected<Key>(selected: KeySet<Key>, key: Key): boolean {
  return !selected.isAddAll() && selected.values().size === 1 && selected.has(key);
}

/** Selects an item and nothing else. Like the functions below, returns the same set if nothing changes. */
export function selectOnly<Key>(selected: KeySet<Key>, key: Key, { mode }: SelectionRules): KeySet<Key> {
  return mode === 'none' || isOnlySelected(selected, key) ? selected : selected.clear().add([key]);
}

/** Selects an item, or deselects it if it's already selected. In multiple mode, this doesn't affect other items. */
export function toggleSelected<Key>(selected: KeySet<Key>, key: Key, rules: SelectionRules): KeySet<Key> {
  if (rules.mode === 'none') return selected;
  const isMultiple = rules.mode === 'multiple';
  if (!selected.has(key)) return isMultiple ? selected.add([key]) : selectOnly(selected, key, rules);
  if (rules.isRequired && isOnlySelected(selected, key)) return selected;
  return isMultiple ? selected.delete([key]) : selected.clear();
}

/**
 * Selects all items of a range. `order` contains the keys of the selectable items in display order. If the item where
 * the range began was removed, the range continues from the first selected one that remains.
 */
export function selectRange<Key>(
  selected: KeySet<Key>,
  order: readonly Key[],
  range: Range<Key>,
  rules: SelectionRules,
): KeySet<Key> {
  if (rules.mode !== 'multiple') return selectOnly(selected, range.to, rules);
  const hasStart = order.some((key) => equals(key, range.from));
  const from = hasStart ? range.from : findFirst(selected, order);
  const keys = from === undefined ? [range.to] : keysBetween(order, { from, to: range.to });
  if (range.keepsOthers) return selected.add(keys);
  const isSame =
    !selected.isAddAll() && selected.values().size === keys.length && keys.every((key) => selected.has(key));
  return isSame ? selected : selected.clear().add(keys);
}

function findFirst<Key>(selected: KeySet<Key>, order: readonly Key[]): Key | undefined {
  return selected.isAddAll()
    ? undefined
    : [...selected.values()].find((key) => order.some((other) => equals(key, other)));
}

function keysBetween<Key>(order: readonly Key[], { from, to }: Range<Key>): readonly Key[] {
  const [start, end] = [order.findIndex((key) => equals(key, from)), order.findIndex((key) => equals(key, to))];
  if (start < 0 || end < 0) return [to];
  return start <= end ? order.slice(start, end + 1) : order.slice(end, start + 1).reverse();
}

/** Returns the part of a selection that a mode allows. */
export function fitToMode<Key>(selected: KeySet<Key>, mode: SelectionMode): KeySet<Key> {
  if (mode === 'multiple') return selected;
  if (mode === 'none' || selected.isAddAll()) return selected.clear();
  const [first, ...others] = selected.values();
  return first === undefined || others.length === 0 ? selected : selected.clear().add([first]);
}
