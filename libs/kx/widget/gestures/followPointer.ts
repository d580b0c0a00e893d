interface PointerDrag {
  move(event: PointerEvent): void;
  /** Called once. Without an event if the pointer or the drag was canceled. */
  end(event?: PointerEvent): void;
  /** Whether Escape currently cancels the drag. If not, other code can handle the key. */
  canEscape?(): boolean;
  /**
   * Element that captures the pointer. Elements below the pointer then receive no pointer events, and no click when it
   * is released.
   */
  readonly holder?: Element;
}

/**
 * Follows a pressed pointer anywhere in the page until it is released. Returns a function that cancels the drag.
 * Nothing is called after `ended` is aborted.
 */
export function followPointer(
  { pointerId }: PointerEvent,
  { move, end, canEscape, holder }: PointerDrag,
  ended?: AbortSignal,
): () => void {
  const controller = new AbortController();
  const signal = ended ? AbortSignal.any([controller.signal, ended]) : controller.signal;
  const finish = (last?: PointerEvent) => {
    if (signal.aborted) return;
    controller.abort();
    end(last);
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !canEscape?.()) return;
    event.preventDefault();
    event.stopPropagation();
    finish();
  };
  const isSame = (event: PointerEvent) => event.pointerId === pointerId;
  // Uses the capture phase, because elements in the page may stop these events.
  const options = { signal, capture: true };
  window.addEventListener('pointermove', (event) => isSame(event) && move(event), options);
  window.addEventListener('pointerup', (event) => isSame(event) && finish(event), options);
  window.addEventListener('pointercancel', (event) => isSame(event) && finish(), options);
  window.addEventListener('keydown', handleKey, options);
  window.addEventListener('blur', () => finish(), { signal });
  holder?.setPointerCapture(pointerId);
  return () => finish();
}
