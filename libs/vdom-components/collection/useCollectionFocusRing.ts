import { useEffect, useMemo, useState } from 'preact/hooks';
import { FocusRing } from '../utils/focusRing.ts';

/** Tells whether a collection shows which item is the current one, and returns the handlers that it needs for that. */
export function useCollectionFocusRing(isInside: (target: EventTarget | null) => boolean, keys: readonly string[]) {
  const [isShown, setIsShown] = useState(false);
  // The keys are those of the first render.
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
