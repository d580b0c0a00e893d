import { addKey, containsKey, holdsSeveral, isKeyDefined, removeKey, type SelectedKeys } from './keys.ts';

export interface SelectionRules {
  readonly mode: 'none' | 'single' | 'multiple';
  /** Whether choosing an item adds it to the others and takes it away again, or leaves it selected alone. */
  readonly behavior: 'toggle' | 'replace';
  /** Whether the last selected item stays selected. */
  readonly keepsOne?: boolean | undefined;
}

const only = <Key>(key: Key): SelectedKeys<Key> => ({ all: false, keys: new Set([key]) });

/**
 * The selection after the user chose an item, and the same one when that changes nothing. `isToggling` tells that they
 * asked for this item to change beside the others, such as by a held Control key.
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
  /** Where the range of selected items now ends. */
  readonly anchor: Key | undefined;
}

/**
 * Selects one item more, or one less, as the user moves on with a held Shift key. Without an anchor, a range begins with
 * the current item alone.
 */
export function extendSelection<Key>(
  selected: SelectedKeys<Key>,
  { anchor, current, findNext, keepsOne }: ExtensionStart<Key>,
): Extension<Key> {
  const begun = !isKeyDefined(anchor) && isKeyDefined(current) ? only(current) : selected;
  const from = isKeyDefined(anchor) ? anchor : current;
  const next = isKeyDefined(from) ? findNext(from) : undefined;
  if (!isKeyDefined(next)) return { selected: begun, anchor };
  if (!containsKey(begun, next)) return { selected: addKey(begun, next), anchor: next };
  return { selected: isKeyDefined(anchor) ? removeKey(begun, anchor, keepsOne) : begun, anchor: next };
}

export interface ExtensionStart<Key> {
  readonly anchor: Key | undefined;
  readonly current: Key | undefined;
  readonly findNext: (key: Key) => Key | undefined;
  readonly keepsOne?: boolean | undefined;
}
