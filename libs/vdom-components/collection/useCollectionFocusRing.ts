import { useEffect, useMemo, useState } from 'preact/hooks';
import { FocusRing } from '../utils/focusRing.ts';

/** Returns whether a collection marks its current item as focused, and the event handlers that determine this. */
export function useCollectionFocusRing(isInside: (target: EventTarget | null) => boolean, keys: readonly string[]) {
  const [isShown, setIsShown] = useState(false);
  // Later changes of `keys` have no effect.
  const ring = useMemo(() => new FocusRing(setIsShown, keys), []);
  useEffect(() => () => ring.destroy(), [ring]);
  const focusRingProps = {
    onFocus: (event: FocusEvent) => ring.handleFocus(isInside(event.relatedTarget)),
    onBlur: () => ring.handleBlur(),
    onPointerDown: () => ring.handlePointerDown(),
    onKeyDown: (event: KeyboardEvent) => ring.handleKeyDown(event.key),
  };
  return [isShown, focusRingProps] as const;
}
