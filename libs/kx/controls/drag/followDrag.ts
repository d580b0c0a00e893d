export interface Drag {
  /** Returns false for a press that begins no drag. */
  start(event: PointerEvent): boolean;
  move(event: PointerEvent): void;
  /** The pointer was lifted or, if `isCancelled`, taken away: the page scrolls, or another app came up. */
  end(event: PointerEvent, isCancelled: boolean): void;
}

/** Follows one pointer at a time from where it comes down on an element until it goes, also outside of that. */
export function followDrag(element: HTMLElement, drag: Drag, signal: AbortSignal): void {
  let pointer: number | undefined;
  const start = (event: PointerEvent) => {
    if (pointer !== undefined || event.button !== 0 || !drag.start(event)) return;
    pointer = event.pointerId;
    element.setPointerCapture(pointer);
  };
  const end = (event: PointerEvent) => {
    if (event.pointerId !== pointer) return;
    pointer = undefined;
    drag.end(event, event.type !== 'pointerup');
  };
  const move = (event: PointerEvent) => {
    if (event.pointerId === pointer) drag.move(event);
  };
  element.addEventListener('pointerdown', start, { signal });
  element.addEventListener('pointermove', move, { signal });
  for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) {
    element.addEventListener(type, end, { signal });
  }
}
