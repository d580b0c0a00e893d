/*
 * Turns clicks and the up and down arrow keys into change notices for the current item, which the
 * caller owns and passes back in.
 */
import { isKeyDefined } from './keys.ts';
import type { ChangeNotice } from './useSelection.ts';

export interface CurrentKeyOptions<Key> {
  readonly keyFromEvent: (event: Event) => Key | undefined;
  readonly findNeighbour: (key: Key, isUpwards: boolean) => Key | undefined;
  readonly currentKey: Key | undefined;
  /** Without it, the current item can't change. */
  readonly onChange?: ((notice: ChangeNotice<Key>) => void) | undefined;
}

/** Returns handlers for a collection that change the current item on clicks and arrow keys. */
export function useCurrentKey<Key>({ keyFromEvent, findNeighbour, currentKey, onChange }: CurrentKeyOptions<Key>) {
  if (!onChange) return { currentKeyProps: {} };
  const moveTo = (key: Key | undefined) => {
    // A missing neighbour, or the item that is already current, causes no notice.
    if (isKeyDefined(key) && key !== currentKey) onChange({ value: key });
  };
  const currentKeyProps = {
    onClick(event: MouseEvent) {
      if (!event.shiftKey) moveTo(keyFromEvent(event));
    },
    onKeyDown(event: KeyboardEvent) {
      const { key, shiftKey } = event;
      // With Shift, the arrow keys belong to useSelection, which reports the reached item itself
      // through onCurrentKey.
      if ((key !== 'ArrowDown' && key !== 'ArrowUp') || shiftKey || !isKeyDefined(currentKey)) return;
      event.preventDefault();
      moveTo(findNeighbour(currentKey, key === 'ArrowUp'));
    },
  };
  return { currentKeyProps };
}
