import { isKeyDefined } from './keys.ts';
import type { ChangeNotice } from './useSelection.ts';

export interface CurrentKeyOptions<Key> {
  readonly keyFromEvent: (event: Event) => Key | undefined;
  readonly findNeighbour: (key: Key, isUpwards: boolean) => Key | undefined;
  readonly currentKey: Key | undefined;
  /** Without it, the current item stays. */
  readonly onChange?: ((notice: ChangeNotice<Key>) => void) | undefined;
}

/** Handlers for a collection, by which presses and the arrow keys make another item the current one. */
export function useCurrentKey<Key>({ keyFromEvent, findNeighbour, currentKey, onChange }: CurrentKeyOptions<Key>) {
  if (!onChange) return { currentKeyProps: {} };
  const moveTo = (key: Key | undefined) => {
    if (isKeyDefined(key) && key !== currentKey) onChange({ value: key });
  };
  const currentKeyProps = {
    onClick(event: MouseEvent) {
      if (!event.shiftKey) moveTo(keyFromEvent(event));
    },
    onKeyDown(event: KeyboardEvent) {
      const { key, shiftKey } = event;
      if ((key !== 'ArrowDown' && key !== 'ArrowUp') || shiftKey || !isKeyDefined(currentKey)) return;
      event.preventDefault();
      moveTo(findNeighbour(currentKey, key === 'ArrowUp'));
    },
  };
  return { currentKeyProps };
}
