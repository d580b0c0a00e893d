interface PointerDrag {
  move(event: PointerEvent): void;
  /** Called once. There is no event when the pointer was taken away or the drag was called off. */
  end(event?: PointerEvent): void;
  /** Whether Escape calls the drag off now. Otherwise the key is left to others. */
  canEscape?(): boolean;
}

/** Follows a pointer that has come down until it goes, wherever on the page that is. Returns what calls the drag off. */
export function followPointer({ pointerId }: PointerEvent, { move, end, canEscape }: PointerDrag): () => void {
  const following = new AbortController();
  const { signal } = following;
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
  window.addEventListener('pointermove', (event) => isSame(event) && move(event), { signal });
  window.addEventListener('pointerup', (event) => isSame(event) && finish(event), { signal });
  window.addEventListener('pointercancel', (event) => isSame(event) && finish(), { signal });
  window.addEventListener('blur', () => finish(), { signal });
  window.addEventListener('keydown', handleKey, { signal, capture: true });
  return () => finish();
}
