import { addKey, containsKey, holdsSeveral, isKeyDefined, removeKey, type SelectedKeys } from './keys.ts';

export interface SelectionRules {
  readonly mode: 'none' | 'single' | 'multiple';
  /**
   * With "toggle", choosing an item adds it to the selection or removes it. With "replace", only that item is selected.
   */
  readonly behavior: 'toggle' | 'replace';
  /** True if the user can't deselect the last selected item. */
  readonly keepsOne?: boolean | undefined;
}

const only = <Key>(key: Key): SelectedKeys<Key> => ({ all: false, keys: new Set([key]) });

/**
 * Returns the selection after the user has chosen an item, or the same object if nothing changes. `isToggling` means
 * that the user wants to add or remove only this item, for example by holding Control.
 */
export function chooseItem<Key>(
  selected: SelectedKeys<Key>,
  key: Key,
  { mode, behavior, keepsOne }: SelectionRules,
  isToggling: boolean,
): SelectedKeys<Key> {
  const isAddition = behavior === 'toggle' || isToggling;
  if (!containsKey(selected, key)) return mode === 'single' || !isAddition ? only(key) : addKey(selected, key);
  if (isAddition) return removeKey(selected, key, keepsOne);
  return mode === 'multiple' && holdsSeveral(selected) ? only(key) : selected;
}

export interface Extension<Key> {
  readonly selected: SelectedKeys<Key>;
  /** Item that the user has reached. The next step extends or shrinks the range from there. */
  readonly rangeEnd: Key | undefined;
}

/**
 * Extends or shrinks the selection by one item when the user presses an arrow key while holding Shift. Without a
 * `rangeEnd`, a new range starts with only the current item.
 */
export function extendSelection<Key>(
  selected: SelectedKeys<Key>,
  { rangeEnd, current, findNext, keepsOne }: ExtensionStart<Key>,
): Extension<Key> {
  const initial = !isKeyDefined(rangeEnd) && isKeyDefined(current) ? only(current) : selected;
  const from = isKeyDefined(rangeEnd) ? rangeEnd : current;
  const next = isKeyDefined(from) ? findNext(from) : undefined;
  if (!isKeyDefined(next)) return { selected: initial, rangeEnd };
  if (!containsKey(initial, next)) return { selected: addKey(initial, next), rangeEnd: next };
  return { selected: isKeyDefined(rangeEnd) ? removeKey(initial, rangeEnd, keepsOne) : initial, rangeEnd: next };
}

export interface ExtensionStart<Key> {
  readonly rangeEnd: Key | undefined;
  readonly current: Key | undefined;
  readonly findNext: (key: Key) => Key | undefined;
  readonly keepsOne?: boolean | undefined;
}
