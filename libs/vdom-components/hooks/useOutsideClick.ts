import { useEffect, useRef } from 'preact/hooks';
import { coerceArray } from '../utils/coerceArray.ts';
import type { DisablingOptions } from './useFlag.ts';
import { useLatest } from './useLatest.ts';

/** Result of `useRef` for any type of element. */
export interface ElementRef {
  readonly current: Element | null;
}

export interface OutsideClickOptions extends DisablingOptions {
  /** Elements that count as inside. While one of them doesn't exist yet, nothing counts as outside. */
  readonly ref: ElementRef | readonly ElementRef[];
  readonly handler: (event: MouseEvent) => void;
}

/** Calls the handler when a click ends outside the given elements, wherever it started. */
export function useOutsideClick({ isDisabled = false, ref, handler }: OutsideClickOptions): void {
  const refs = coerceArray(ref);
  const latest = useLatest({ refs, handler });
  const isPressed = useRef(false);
  const owner = refs[0]?.current?.ownerDocument ?? document;
  useEffect(() => {
    if (isDisabled) return;
    // Looked up for each event, since a popup gets its element after the rendering that opens it.
    const getInsideElements = () => latest.current.refs.map(({ current }) => current);
    const onMouseDown = () => {
      if (!getInsideElements().includes(null)) isPressed.current = true;
    };
    const onMouseUp = (event: MouseEvent) => {
      const { target } = event;
      if (!isPressed.current || !(target instanceof Node) || !target.isConnected) return;
      if (getInsideElements().some((inside) => !inside || inside.contains(target))) return;
      isPressed.current = false;
      latest.current.handler(event);
    };
    owner.addEventListener('mousedown', onMouseDown, true);
    owner.addEventListener('mouseup', onMouseUp, true);
    return () => {
      owner.removeEventListener('mousedown', onMouseDown, true);
      owner.removeEventListener('mouseup', onMouseUp, true);
      isPressed.current = false;
    };
  }, [isDisabled, owner, latest]);
}
