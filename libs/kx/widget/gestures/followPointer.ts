interface PointerDrag {
  move(event: PointerEvent): void;
  /** Called once. There is no event when the pointer was taken away or the drag was called off. */
  end(event?: PointerEvent): void;
  /** Whether Escape calls the drag off now. Otherwise the key is left to others. */
  canEscape?(): boolean;
  /** Keeps the pointer to itself: what lies below doesn't notice it, and letting go is no click there. */
  readonly holder?: Element;
}

/**
 * Follows a pointer that has come down until it goes, wherever on the page that is. Returns what calls the drag off. After `ended`,
 * nothing is called any more.
 */
export function followPointer(
  { pointerId }: PointerEvent,
  { move, end, canEscape, holder }: PointerDrag,
  ended?: AbortSignal,
): () => void {
  const following = new AbortController();
  const signal = ended ? AbortSignal.any([following.signal, ended]) : following.signal;
  const finish = (last?: PointerEvent) => {
    if (signal.aborted) return;
    following.abort();
    end(last);
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !canEscape?.()) return;
    event.preventDefault();
    event.stopPropagation();
    finish();
  };
  const isSame = (event: PointerEvent) => event.pointerId === pointerId;
  // Elements below may stop these events.
  const options = { signal, capture: true };
  window.addEventListener('pointermove', (event) => isSame(event) && move(event), options);
  window.addEventListener('pointerup', (event) => isSame(event) && finish(event), options);
  window.addEventListener('pointercancel', (event) => isSame(event) && finish(), options);
  window.addEventListener('keydown', handleKey, options);
  window.addEventListener('blur', () => finish(), { signal });
  holder?.setPointerCapture(pointerId);
  return () => finish();
}
