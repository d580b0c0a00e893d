/** Whether a drag leaves an element, and not only something inside it. */
export function isLeaving(element: Element, { relatedTarget, clientX, clientY }: DragEvent): boolean {
  // Safari does not say where the pointer goes.
  const next = relatedTarget ?? document.elementFromPoint(clientX, clientY);
  return !(next instanceof Node && element.contains(next));
}

/** A drag that goes on says so at least every 350 milliseconds. */
const longestSilence = 700;

/**
 * Calls back when a drag has left an element, and when one from elsewhere was called off above it: browsers report that as leaving
 * whatever lies below the pointer, as if the drag went on to its neighbour.
 */
export function followDragsAway(element: HTMLElement, handle: () => void, signal: AbortSignal): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const goOn = () => clearTimeout(timer);
  const leave = (event: DragEvent) => {
    goOn();
    if (isLeaving(element, event)) handle();
    else if (!event.relatedTarget) timer = setTimeout(handle, longestSilence);
  };
  element.addEventListener('dragleave', leave, { signal });
  for (const type of ['dragover', 'drop']) element.addEventListener(type, goOn, { signal });
  signal.addEventListener('abort', goOn);
}
