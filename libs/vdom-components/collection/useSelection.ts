import { useRef } from 'preact/hooks';
import { containsKey, isKeyDefined, type SelectedKeys } from './keys.ts';
import { chooseItem, extendSelection, type SelectionRules } from './selection.ts';

/** What changed, to what. */
export interface ChangeNotice<Value> {
  readonly value: Value;
}

export interface KeyRange<Key> {
  readonly start: Key;
  readonly end: Key;
}

export interface SelectionOptions<Key> extends SelectionRules {
  /** The item that an event concerns, if any. */
  readonly keyFromEvent: (event: Event) => Key | undefined;
  readonly selectedKeys: SelectedKeys<Key>;
  /** Without it, nothing can be selected. */
  readonly onChange?: ((notice: ChangeNotice<SelectedKeys<Key>>) => void) | undefined;
  /** Where a range begins that the user ends by a press or the Space key with a held Shift key. */
  readonly rangeStart?: Key | undefined;
  /** Selects such a range. Only the owner of the items knows which these are. */
  readonly onRange?: ((notice: ChangeNotice<KeyRange<Key>>) => void) | undefined;
  readonly currentKey?: Key | undefined;
  readonly findNeighbour?: ((key: Key, isUpwards: boolean) => Key | undefined) | undefined;
  /** The current item moves along when the user selects by Shift and an arrow key. */
  readonly onCurrentKey?: ((key: Key) => void) | undefined;
}

/** Handlers for a collection, by which presses and keys select its items. */
export function useSelection<Key>(options: SelectionOptions<Key>) {
  const anchor = useRef<Key | undefined>(undefined);
  const { selectedKeys, onChange, currentKey } = options;
  if (options.mode === 'none' || !onChange) return { selectionProps: {} };

  const tell = (value: SelectedKeys<Key>) => {
    if (value !== selectedKeys) onChange({ value });
  };

  const choose = (event: MouseEvent | KeyboardEvent, isSpace: boolean) => {
    const key = options.keyFromEvent(event);
    if (!isKeyDefined(key)) return;
    const { rangeStart, onRange, mode, behavior } = options;
    const isRange = event.shiftKey && mode === 'multiple' && behavior !== 'toggle';
    if (isRange && onRange && isKeyDefined(rangeStart) && containsKey(selectedKeys, rangeStart)) {
      anchor.current = key;
      onRange({ value: { start: rangeStart, end: key } });
      return;
    }
    tell(chooseItem(selectedKeys, key, options, isSpace || event.ctrlKey || event.metaKey));
  };

  const extend = (event: KeyboardEvent) => {
    const { findNeighbour, onCurrentKey, keepsOne } = options;
    if (!event.shiftKey || !findNeighbour || !onCurrentKey) {
      anchor.current = undefined;
      return;
    }
    const findNext = (key: Key) => findNeighbour(key, event.key === 'ArrowUp');
    const before = anchor.current;
    const extension = extendSelection(selectedKeys, { anchor: before, current: currentKey, findNext, keepsOne });
    anchor.current = extension.anchor;
    if (isKeyDefined(extension.anchor) && extension.anchor !== before) onCurrentKey(extension.anchor);
    tell(extension.selected);
  };

  const selectionProps = {
    onClick(event: MouseEvent) {
      choose(event, false);
      if (!event.shiftKey) anchor.current = undefined;
    },
    onKeyDown(event: KeyboardEvent) {
      // It would scroll the page. The item changes once the key is up.
      if (event.key === ' ') event.preventDefault();
      else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') extend(event);
    },
    onKeyUp(event: KeyboardEvent) {
      if (event.key === ' ') choose(event, true);
    },
  };
  return { selectionProps };
}
