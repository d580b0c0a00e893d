import { useRef } from 'preact/hooks';
import { containsKey, isKeyDefined, type SelectedKeys } from './keys.ts';
import { chooseItem, extendSelection, type SelectionRules } from './selection.ts';

export interface ChangeNotice<Value> {
  readonly value: Value;
}

export interface KeyRange<Key> {
  readonly start: Key;
  readonly end: Key;
}

export interface SelectionOptions<Key> extends SelectionRules {
  /** Returns the key of the item that an event belongs to, if any. */
  readonly keyFromEvent: (event: Event) => Key | undefined;
  readonly selectedKeys: SelectedKeys<Key>;
  /** Without it, nothing can be selected. */
  readonly onChange?: ((notice: ChangeNotice<SelectedKeys<Key>>) => void) | undefined;
  /**
   * First item of a range. The user selects the range by clicking its last item, or pressing Space or Enter on it, while
   * holding Shift.
   */
  readonly rangeStart?: Key | undefined;
  /** Called to select such a range. Only the owner of the items knows which ones are in it. */
  readonly onRange?: ((notice: ChangeNotice<KeyRange<Key>>) => void) | undefined;
  readonly currentKey?: Key | undefined;
  readonly findNeighbour?: ((key: Key, isUpwards: boolean) => Key | undefined) | undefined;
  /** Called when the user selects with Shift and an arrow key, to make the reached item the current one. */
  readonly onCurrentKey?: ((key: Key) => void) | undefined;
}

/** Returns handlers for a collection that select its items on clicks and keys. */
export function useSelection<Key>(options: SelectionOptions<Key>) {
  const rangeEnd = useRef<Key | undefined>(undefined);
  const { selectedKeys, onChange, currentKey } = options;
  if (options.mode === 'none' || !onChange) return { selectionProps: {} };

  const reportSelection = (value: SelectedKeys<Key>) => {
    if (value !== selectedKeys) onChange({ value });
  };

  const choose = (event: MouseEvent | KeyboardEvent, isKey: boolean) => {
    const key = options.keyFromEvent(event);
    if (!isKeyDefined(key)) return;
    const { rangeStart, onRange, mode, behavior } = options;
    const isRange = event.shiftKey && mode === 'multiple' && behavior !== 'toggle';
    if (isRange && onRange && isKeyDefined(rangeStart) && containsKey(selectedKeys, rangeStart)) {
      rangeEnd.current = key;
      onRange({ value: { start: rangeStart, end: key } });
      return;
    }
    reportSelection(chooseItem(selectedKeys, key, options, isKey || event.ctrlKey || event.metaKey));
  };

  const extend = (event: KeyboardEvent) => {
    const { findNeighbour, onCurrentKey, keepsOne } = options;
    if (!event.shiftKey || !findNeighbour || !onCurrentKey) {
      rangeEnd.current = undefined;
      return;
    }
    const findNext = (key: Key) => findNeighbour(key, event.key === 'ArrowUp');
    const previousEnd = rangeEnd.current;
    const extension = extendSelection(selectedKeys, { rangeEnd: previousEnd, current: currentKey, findNext, keepsOne });
    rangeEnd.current = extension.rangeEnd;
    if (isKeyDefined(extension.rangeEnd) && extension.rangeEnd !== previousEnd) onCurrentKey(extension.rangeEnd);
    reportSelection(extension.selected);
  };

  const selectionProps = {
    onClick(event: MouseEvent) {
      choose(event, false);
      if (!event.shiftKey) rangeEnd.current = undefined;
    },
    onKeyDown(event: KeyboardEvent) {
      // Space would scroll the page. The selection changes when the key is released.
      if (event.key === ' ') event.preventDefault();
      else if (event.key === 'Enter' && !event.repeat) {
        event.preventDefault();
        choose(event, true);
      } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') extend(event);
    },
    onKeyUp(event: KeyboardEvent) {
      if (event.key === ' ') choose(event, true);
    },
  };
  return { selectionProps };
}
