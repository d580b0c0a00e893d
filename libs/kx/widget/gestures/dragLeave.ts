/** Whether a drag leaves an element, and not just an element inside it. */
export function isLeaving(element: Element, { relatedTarget, clientX, clientY }: DragEvent): boolean {
  // Safari doesn't set `relatedTarget`.
  const next = relatedTarget ?? document.elementFromPoint(clientX, clientY);
  return !(next instanceof Node && element.contains(next));
}

/**
 * Time without events after which a drag counts as ended, in milliseconds. Browsers report a drag at least every 350
 * milliseconds.
 */
const maxIdleTime = 700;

/**
 * Calls back when a drag has left an element, or when a drag from elsewhere was canceled over the element. Browsers
 * report a canceled drag only as leaving the element below the pointer.
 */
export function detectDragLeave(element: HTMLElement, handle: () => void, signal: AbortSignal): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const clearTimer = () => clearTimeout(timer);
  const leave = (event: DragEvent) => {
    clearTimer();
    if (isLeaving(element, event)) handle();
    else if (!event.relatedTarget) timer = setTimeout(handle, maxIdleTime);
  };
  element.addEventListener('dragleave', leave, { signal });
  for (const type of ['dragover', 'drop']) element.addEventListener(type, clearTimer, { signal });
  signal.addEventListener('abort', clearTimer);
}
